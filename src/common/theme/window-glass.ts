/** The see-through window: whether it is in effect right now, and the frame loop that keeps its holes in place. */
import { updateGlassHoles } from './glass-holes';

const root = () => document.documentElement;

const material = () => (typeof window === 'undefined' ? undefined : window.nuboVentana);

export const windowIsSeeThrough = (): boolean => material() === 'transparente' || material() === 'acrylic';

let level = 0;
let focused = true;
let frame: number | null = null;

/** The system itself turns an acrylic window opaque when it loses the focus; the page follows. */
export function applyWindowGlass(windowLevel: number): void {
  level = windowLevel;
  const on = level > 0 && (material() === 'transparente' || focused);
  root().dataset.glassWindow = on ? 'on' : 'off';
  if (on) startHoles();
  else stopHoles();
}

function startHoles() {
  if (frame !== null || typeof requestAnimationFrame === 'undefined') return;
  root().dataset.glassHoles = 'on';
  const paint = () => {
    updateGlassHoles();
    frame = requestAnimationFrame(paint);
  };
  frame = requestAnimationFrame(paint);
}

function stopHoles() {
  if (frame === null) return;
  cancelAnimationFrame(frame);
  frame = null;
  delete root().dataset.glassHoles;
}

function setFocused(next: boolean) {
  if (next === focused) return;
  focused = next;
  applyWindowGlass(level);
}

/** Once, when the interface starts. */
export function startWindowGlass(storedLevel: number): void {
  if (!windowIsSeeThrough()) return;
  if (material() === 'transparente') root().dataset.glassTitlebar = '';
  else {
    focused = document.hasFocus();
    window.addEventListener('focus', () => setFocused(true));
    // During the event the document still reports the focus that it is losing (or keeps, when a frame inside takes it).
    window.addEventListener('blur', () => setTimeout(() => setFocused(document.hasFocus())));
  }
  applyWindowGlass(storedLevel);
}
