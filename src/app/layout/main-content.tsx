/** The scrolling column beside the sidebar. */
import { useEffect, useLayoutEffect, useRef, type ReactNode } from 'react';
import { useLocation } from 'wouter';
import { useEditHereActive } from '@/common/preview/edit-here';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';

interface MainContentProps {
  sidebarCollapsed: boolean;
  children: ReactNode;
}

const ID = 'contenido';

/** Stands before the sidebar, so that the keyboard needn't pass every entry of the menu. */
export const SkipToContent = () => (
  <Button
    className="fixed top-3 left-3 z-50 not-focus-visible:sr-only"
    onClick={() => document.getElementById(ID)?.focus()}
  >
    Ir al contenido
  </Button>
);

export function MainContent({ sidebarCollapsed, children }: MainContentProps) {
  const hasSidePanel = useEditHereActive();
  return (
    <main
      ref={usePageTurns()}
      id={ID}
      tabIndex={-1}
      className={mergeClassNames(
        'relative glass-clear h-full overflow-y-auto outline-none transition-[margin] duration-200',
        sidebarCollapsed ? 'lg:ml-12' : 'lg:ml-60',
        hasSidePanel && 'lg:mr-80',
      )}
    >
      <div className="flex min-h-full flex-col gap-3 p-4 max-lg:pt-16 has-data-fill:h-full">{children}</div>
    </main>
  );
}

/**
 * A new page begins at its top and has the keyboard, unless it gave that to one of its fields; going back finds the page
 * where it was left.
 */
function usePageTurns() {
  const column = useRef<HTMLElement>(null);
  const [path] = useLocation();
  const shown = useRef(path);
  const left = useRef(new Map<string, number>());
  const goesBack = useRef(false);

  useEffect(() => {
    const noteBack = () => (goesBack.current = true);
    addEventListener('popstate', noteBack, true);
    return () => removeEventListener('popstate', noteBack, true);
  }, []);

  useLayoutEffect(() => {
    const element = column.current!;
    const positions = left.current;
    element.scrollTop = goesBack.current ? (positions.get(path) ?? 0) : 0;
    goesBack.current = false;
    if (shown.current !== path && !element.contains(document.activeElement)) element.focus({ preventScroll: true });
    shown.current = path;
    const note = () => positions.set(path, element.scrollTop);
    element.addEventListener('scroll', note, { passive: true });
    return () => element.removeEventListener('scroll', note);
  }, [path]);

  return column;
}
