/** Whether the window belongs to the desktop program: only there it reaches printers, readers, terminals and files. */
export const isDesktopApp = (): boolean => typeof window !== 'undefined' && window.rawChannelBridge !== undefined;
