/**
 * In a see-through window the page is a veil over the desktop. Holes cut into the veil let each card show the desktop
 * through its own blur instead of through the veil as well. Runs on every frame, so it reads the layout once and writes
 * only what changed.
 */

export interface Hole {
  /**
   * In CSS pixels: from the viewport's corner for the canvas, from the corner of the scrolled
   * content for the column.
   */
  x: number;
  y: number;
  ancho: number;
  alto: number;
  radio: number;
}

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/**
 * What gets a hole. Cards that float or stick are excluded from the last selector, as they lie
 * over the page.
 */
const SURFACES = [
  '.glass-card',
  '.glass-panel',
  '.glass-pill',
  '.glass-sidebar',
  '.bg-card:not(.glass-menu, .glass-float, .glass-dialog, .absolute, .fixed, .sticky, .rounded-full)',
].join(',');
const FLOATING = [
  '.glass-float',
  '.glass-menu',
  '.glass-dialog',
  '.fixed',
  '[data-chart-tooltip]',
  ':is(.bg-card, .bg-page):is(.absolute, .sticky)',
].join(',');
/**
 * A surface inside any of these gets no hole of its own.
 */
const COVERING = `${SURFACES},${FLOATING}`;

/**
 * One decimal keeps the text short and stops tiny layout differences from counting as a change in
 * write.
 */
const round = (value: number) => String(Math.round(value * 10) / 10);

/** A rectangle with rounded holes, as a clip path: the even-odd rule leaves the holes unpainted. */
export function glassHolesPath(width: number, height: number, holes: readonly Hole[]): string {
  const frame = `M0 0H${round(width)}V${round(height)}H0Z`;
  const cuts = holes
    .filter(({ ancho, alto }) => ancho > 0 && alto > 0)
    .map(({ x, y, ancho, alto, radio }) => {
      // Opposite corners may not overlap: a hole 6 wide with radius 20 gets 3.
      const r = Math.max(0, Math.min(radio, ancho / 2, alto / 2));
      const arc = (toX: number, toY: number) => `A${round(r)} ${round(r)} 0 0 1 ${round(toX)} ${round(toY)}`;
      const [right, bottom] = [x + ancho, y + alto];
      return (
        `M${round(x + r)} ${round(y)}H${round(right - r)}${arc(right, y + r)}V${round(bottom - r)}${arc(right - r, bottom)}` +
        `H${round(x + r)}${arc(x, bottom - r)}V${round(y + r)}${arc(x + r, y)}Z`
      );
    });
  return `path(evenodd, "${frame}${cuts.join('')}")`;
}

/**
 * Setting a style on every frame would make the browser restyle for nothing, so an equal value is
 * skipped.
 */
function write(element: HTMLElement, property: string, value: string) {
  if (element.style.getPropertyValue(property) !== value) element.style.setProperty(property, value);
}

/** The part of a surface that its scrolling ancestors let through, or nothing. */
function visibleBox(surface: Element, upTo: Element, clips: Map<Element, Box | null>): Box | null {
  let { left, top, right, bottom } = surface.getBoundingClientRect();
  for (let ancestor = surface.parentElement; ancestor; ancestor = ancestor.parentElement) {
    // In this map null means "looked at, clips nothing" and undefined means "not looked at yet".
    // Sharing it between surfaces saves measuring the same ancestors again.
    let clip = clips.get(ancestor);
    if (clip === undefined) {
      const { overflowX, overflowY } = getComputedStyle(ancestor);
      clip = overflowX === 'visible' && overflowY === 'visible' ? null : ancestor.getBoundingClientRect();
      clips.set(ancestor, clip);
    }
    if (clip) {
      left = Math.max(left, clip.left);
      top = Math.max(top, clip.top);
      right = Math.min(right, clip.right);
      bottom = Math.min(bottom, clip.bottom);
    }
    // The check comes after the clipping, so upTo itself still clips.
    if (ancestor === upTo) break;
  }
  return right > left && bottom > top ? { left, top, right, bottom } : null;
}

export function updateGlassHoles(): void {
  const canvas = document.querySelector<HTMLElement>('.glass-canvas');
  if (!canvas) return;
  const column = canvas.querySelector<HTMLElement>('.glass-clear');
  const columnBox = column?.getBoundingClientRect();
  // Absolutely placed content starts inside the border, hence clientLeft and clientTop on top of
  // the box's corner.
  const origin = column && columnBox && { x: columnBox.left + column.clientLeft, y: columnBox.top + column.clientTop };

  const inCanvas: Hole[] = [];
  const inColumn: Hole[] = [];
  // The whole column is one square hole in the canvas path; surfaces within it are cut from the
  // column's own path instead.
  if (columnBox)
    inCanvas.push({ x: columnBox.left, y: columnBox.top, ancho: columnBox.width, alto: columnBox.height, radio: 0 });

  const clips = new Map<Element, Box | null>();
  for (const surface of canvas.querySelectorAll(SURFACES)) {
    // Starts at the parent, since the surface itself matches the selector. A second hole inside
    // the first would, by the even-odd rule, be painted again.
    if (surface.parentElement?.closest(COVERING)) continue;
    if (!surface.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
    const held = column?.contains(surface) ?? false;
    const box = visibleBox(surface, held && column ? column : canvas, clips);
    if (!box) continue;
    const hole = {
      x: box.left,
      y: box.top,
      ancho: box.right - box.left,
      alto: box.bottom - box.top,
      radio: Number.parseFloat(getComputedStyle(surface).borderTopLeftRadius) || 0,
    };
    if (held && column && origin) {
      // From viewport to content coordinates: with the column's origin at 100 and scrolled by 300,
      // a card seen at 150 lies at 150 + 300 - 100 = 350.
      hole.x += column.scrollLeft - origin.x;
      hole.y += column.scrollTop - origin.y;
      inColumn.push(hole);
    } else inCanvas.push(hole);
  }

  write(canvas, '--glass-holes-canvas', glassHolesPath(window.innerWidth, window.innerHeight, inCanvas));
  if (!column || !origin) return;
  // Bottom edge of the lowest child in content coordinates; the leading 0 covers a column without
  // children.
  const lowest = Math.max(
    0,
    ...Array.from(column.children, (child) => child.getBoundingClientRect().bottom + column.scrollTop - origin.y),
  );
  // At least the visible height, so that short content still leaves the veil covering the column.
  const veil = Math.max(column.clientHeight, lowest);
  write(column, '--glass-veil-h', `${round(veil)}px`);
  write(column, '--glass-holes-col', glassHolesPath(column.clientWidth, veil, inColumn));
}
