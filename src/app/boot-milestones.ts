/** Tells the boot guard how far the start has come; it stands outside the interface and may be missing. */

declare global {
  interface Window {
    __hitoArranque?: (name: string) => void;
  }
}

export const markBootMilestone = (name: 'modulo' | 'puente' | 'refresco' | 'render'): void =>
  window.__hitoArranque?.(name);
