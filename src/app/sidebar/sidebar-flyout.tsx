/** The submenu of a collapsed sidebar: a panel beside the entry, over the dimmed window. */
import { Dialog } from '@base-ui/react/dialog';
import { useLocation } from 'wouter';
import { routeMark, type MenuEntry, type MenuRoute, type SubMenu } from '@/common/routing/sidebar-menu';
import { mergeClassNames } from '@/common/ui/class-names';
import { PageLink } from '@/common/ui/controls/page-link';
import { POP } from '@/common/ui/motion';
import { SidebarIcon } from './sidebar-icons';

interface FlyoutState {
  isOpen: boolean;
  /** Beside the entry's row, in pixels of the window. */
  top: number;
  /**
   * Used as given; only `top` is fitted to the window.
   */
  left: number;
}

/**
 * Must match the 400px in the popup's `max-h` class, since the position is computed from this
 * number and not from the measured panel.
 */
const HEIGHT = 400;
/**
 * The smallest distance from the top; the 20px in the `max-h` class are this margin twice.
 */
const EDGE = 10;
const CLOSE_DELAY_MS = 200;

interface SidebarFlyoutProps {
  entry: MenuEntry & { subMenu: SubMenu };
  state: FlyoutState;
  onClose: () => void;
  onNavigate: () => void;
}

/**
 * The owner keeps the open state and the position; this component only asks to close. In a window
 * 900 pixels high, a row at 700 puts the panel at 500 so that its full height fits, while a row at
 * 300 keeps its place. At 380 the result would be -20, so EDGE lifts it to 10.
 */
export function SidebarFlyout({ entry: { path, subMenu }, state, onClose, onNavigate }: SidebarFlyoutProps) {
  const [current] = useLocation();

  // Builds a line for both kinds of submenu. Grouped lines are kept short, with the description as
  // a tooltip; ungrouped ones print it below the label. The current page gets a background, a mark
  // of "true" only the tint.
  const lineOf = (route: MenuRoute, isGrouped: boolean) => {
    const mark = routeMark(current, route);
    return (
      <PageLink
        key={route.path}
        href={route.href ?? route.path}
        title={isGrouped ? route.description : undefined}
        aria-current={mark}
        className={mergeClassNames(
          'block rounded-[6px] px-2.5 py-1.5 hover:bg-hovered',
          mark === 'page' && 'bg-accent-soft text-accent-tone hover:bg-accent-soft',
          mark === 'true' && 'text-accent-tone',
        )}
        onClick={() => {
          onClose();
          onNavigate();
        }}
      >
        <span className="block font-medium">{route.label}</span>
        {!isGrouped && <span className="block text-sm text-secondary">{route.description}</span>}
      </PageLink>
    );
  };

  // Only requests to close are passed on. `routes` takes precedence over `groups`, even as an
  // empty list, because `??` falls through only on null or undefined.
  return (
    <Dialog.Root open={state.isOpen} onOpenChange={(open) => open || onClose()}>
      <Dialog.Portal>
        <Dialog.Backdrop className="fixed inset-0 z-49999 bg-black/20" />
        <Dialog.Popup
          className={mergeClassNames(
            'glass-float fixed z-50000 flex max-w-80 min-w-64 flex-col overflow-hidden',
            'max-h-[min(400px,100vh-20px)]',
            POP,
            'origin-left',
          )}
          style={{ top: Math.max(EDGE, Math.min(state.top, window.innerHeight - HEIGHT)), left: state.left }}
          onPointerLeave={({ pointerType }) => {
            // A touch pointer also leaves when the finger lifts, so without this check a tap
            // inside would close the panel.
            if (pointerType === 'mouse') setTimeout(onClose, CLOSE_DELAY_MS);
          }}
        >
          <header className="flex items-center gap-3 border-b border-line p-3">
            <span className="flex size-8 shrink-0 items-center justify-center rounded-control bg-accent text-on-accent">
              <SidebarIcon path={path} />
            </span>
            <div className="min-w-0">
              <Dialog.Title className="font-semibold">{subMenu.title}</Dialog.Title>
              <Dialog.Description className="text-sm text-secondary">{subMenu.description}</Dialog.Description>
            </div>
          </header>
          <nav aria-label={subMenu.title} className="max-h-80 overflow-y-auto p-1">
            {subMenu.routes?.map((route) => lineOf(route, false)) ??
              subMenu.groups?.map(({ groupTitle, routes }) => (
                <div key={groupTitle}>
                  <GroupTitle>{groupTitle}</GroupTitle>
                  {routes.map((route) => lineOf(route, true))}
                </div>
              ))}
          </nav>
        </Dialog.Popup>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

export const GroupTitle = ({ children }: { children: string }) => (
  <p className="px-2.5 pt-2 pb-1 text-xs font-medium text-secondary uppercase">{children}</p>
);
