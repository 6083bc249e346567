/** The column at the left of every screen; in narrow windows a drawer. */
import { Menu, PanelLeftClose, PanelLeftOpen } from 'lucide-react';
import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { useDrawnAccess } from '@/common/access-guards/use-drawn-access';
import { firstAllowedPath, ownAccessState } from '@/common/access/session-access';
import { BrandMark } from '@/common/brand-mark';
import { useGymIdentity } from '@/common/gym-identity';
import { filterMenuByAccess, SIDEBAR_MENU } from '@/common/routing/sidebar-menu';
import { ThemeMenu } from '@/common/theme/theme-menu';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { TerminalStatusIndicator } from '@/features/access-control/public/terminal-status-indicator';
import { SyncStatusIndicator } from '@/features/system/sync-status/public/sync-status-indicator';
import { AccountMenu } from './account-menu';
import { SidebarMenuItem } from './sidebar-menu-item';

interface SidebarProps {
  isCollapsed: boolean;
  onCollapseChange: (isCollapsed: boolean) => void;
}

/** What the session may open, worked out again only when its access changes. */
function useSessionMenu() {
  // The preview is picked along with the own access, so starting or ending one changes the value
  // that the menu below depends on.
  const access = useDrawnAccess((state) => ({ ...ownAccessState(state), preview: state.preview }));
  return useMemo(() => filterMenuByAccess(SIDEBAR_MENU, (path) => firstAllowedPath(access, path)), [access]);
}

/**
 * Created once, on import. 64rem, or 1024px at a 16px root, is also Tailwind's default `lg`, and
 * the `lg:` and `max-lg:` classes below count on the two being equal.
 */
const wideWindow = matchMedia('(min-width: 64rem)');

/**
 * Stands outside the component to stay the same function between renders; `useSyncExternalStore`
 * subscribes again whenever it is given a new one.
 */
function subscribeToWidth(listener: () => void) {
  wideWindow.addEventListener('change', listener);
  return () => wideWindow.removeEventListener('change', listener);
}

/**
 * The parent owns the wish to collapse, while the drawer's openness lives here. One `aside` serves
 * as both column and drawer: the classes decide which by width, so entries keep their state when
 * the window crosses the limit.
 */
export function Sidebar({ isCollapsed: wantsCollapsed, onCollapseChange }: SidebarProps) {
  const isWide = useSyncExternalStore(subscribeToWidth, () => wideWindow.matches);
  // The drawer shows full rows whatever the parent wants. At 900px a wish of true gives false
  // here, and since the wish itself is untouched, the column is collapsed again once the window
  // widens.
  const isCollapsed = wantsCollapsed && isWide;
  const [isDrawerOpen, setDrawerOpen] = useState(false);
  // Also handed to the entries as `onNavigate`. In a wide window with the drawer closed it sets
  // false over false, which changes nothing.
  const closeDrawer = () => setDrawerOpen(false);
  const drawer = useRef<HTMLElement>(null);
  const drawerButton = useRef<HTMLButtonElement>(null);
  const menu = useSessionMenu();
  const { gymName } = useGymIdentity();

  // Listens to the whole window, but just while the drawer is open; the cleanup runs on closing
  // and on unmount.
  useEffect(() => {
    if (!isDrawerOpen) return;
    const leave = ({ key, target }: KeyboardEvent) => {
      // A menu opened from the drawer has its own Esc.
      const isHere = target === drawerButton.current || drawer.current?.contains(target as Node);
      if (key !== 'Escape' || !isHere) return;
      // The focus may be on a link that is about to turn invisible, so it moves to the button,
      // which lies outside the drawer and stays rendered.
      setDrawerOpen(false);
      drawerButton.current?.focus();
    };
    addEventListener('keydown', leave);
    return () => removeEventListener('keydown', leave);
  }, [isDrawerOpen]);

  // The backdrop shares z-30 with the button but comes later, so it covers it, and the drawer at
  // z-40 lies above both. A click beside the drawer thus lands on the backdrop and closes it. The
  // closed drawer stays mounted; `max-lg:invisible` takes its links out of reach, and as
  // `visibility` is among the transitions, it can be seen until it has slid out.
  return (
    <>
      <Button
        variant="neutral"
        ref={drawerButton}
        aria-label="Menú"
        aria-expanded={isDrawerOpen}
        icon={<Menu aria-hidden />}
        className="fixed top-4 left-4 z-30 w-9 bg-bar p-0 lg:hidden"
        onClick={() => setDrawerOpen(!isDrawerOpen)}
      />
      {isDrawerOpen && <div aria-hidden className="fixed inset-0 z-30 bg-black/50 lg:hidden" onClick={closeDrawer} />}
      <aside
        ref={drawer}
        data-collapsed={isCollapsed}
        className={mergeClassNames(
          'glass-sidebar flex flex-col transition-[width,translate,visibility] duration-200',
          'max-lg:fixed max-lg:inset-y-2 max-lg:left-2 max-lg:z-40 max-lg:w-64 max-lg:bg-bar',
          !isDrawerOpen && 'max-lg:invisible max-lg:-translate-x-[calc(100%+8px)]',
          'lg:absolute lg:inset-y-2 lg:left-2 lg:mt-0',
          isCollapsed ? 'lg:w-10' : 'lg:w-58',
        )}
      >
        <header className={mergeClassNames('flex items-center gap-2.5 p-3 pb-2.5', isCollapsed && 'p-1')}>
          <div className={mergeClassNames('flex min-w-0 flex-1 items-center gap-2.5', isCollapsed && 'hidden')}>
            <BrandMark />
            <div className="min-w-0">
              <p className="font-display text-base leading-4 font-semibold">Nubo Desk</p>
              <p className="truncate text-xs leading-5 text-secondary" title={gymName ?? undefined}>
                {gymName ?? 'Fitness Management'}
              </p>
            </div>
          </div>
          <IconButton
            label={isCollapsed ? 'Expandir' : 'Colapsar'}
            icon={isCollapsed ? <PanelLeftOpen aria-hidden /> : <PanelLeftClose aria-hidden />}
            className="max-lg:hidden"
            onClick={() => onCollapseChange(!isCollapsed)}
          />
        </header>
        <nav
          aria-label="Menú principal"
          className={mergeClassNames(
            'min-h-0 flex-1 overflow-x-hidden overflow-y-auto px-2 py-1',
            isCollapsed && 'px-1',
          )}
        >
          <ul className="flex flex-col gap-px transition-opacity duration-300 starting:opacity-0">
            {menu.map((entry) => (
              <SidebarMenuItem key={entry.path} menuItem={entry} isCollapsed={isCollapsed} onNavigate={closeDrawer} />
            ))}
          </ul>
        </nav>
        <footer className={mergeClassNames('flex flex-col gap-1 border-t border-line p-2', isCollapsed && 'px-1')}>
          <SyncStatusIndicator isCollapsed={isCollapsed} />
          <TerminalStatusIndicator isCollapsed={isCollapsed} />
          <div className={mergeClassNames('flex items-center gap-1', isCollapsed && 'flex-col')}>
            <AccountMenu isCollapsed={isCollapsed} />
            <ThemeMenu />
          </div>
        </footer>
      </aside>
    </>
  );
}
