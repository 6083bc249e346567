/** Keeps the window large enough for the interface, which the browser itself knows no setting for. */

const SETTLE_MS = 250;

export interface Size {
  width: number;
  height: number;
}

/** The size the window should have: never below the smallest, unless the screen itself is smaller. */
export function fittingSize(current: Size, smallest: Size, screen: Size): Size {
  return {
    width: Math.max(current.width, Math.min(smallest.width, screen.width)),
    height: Math.max(current.height, Math.min(smallest.height, screen.height)),
  };
}

export function guardSize(smallest: Size): void {
  const available = () => ({ width: screen.availWidth, height: screen.availHeight });
  let timer: ReturnType<typeof setTimeout>;
  addEventListener('resize', () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      const size = fittingSize({ width: outerWidth, height: outerHeight }, smallest, available());
      // A minimised window reports the size of its title bar.
      if (!document.hidden && (size.width !== outerWidth || size.height !== outerHeight))
        resizeTo(size.width, size.height);
    }, SETTLE_MS);
  });
  // The program asks for a size that not every screen has.
  addEventListener('load', () => {
    const { width, height } = available();
    if (outerWidth <= width && outerHeight <= height) return;
    moveTo(0, 0);
    resizeTo(Math.min(outerWidth, width), Math.min(outerHeight, height));
  });
}
