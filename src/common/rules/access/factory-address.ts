/** Where a terminal answers when it is new. */
export const FACTORY_TERMINAL_ADDRESS = '192.0.0.64';
