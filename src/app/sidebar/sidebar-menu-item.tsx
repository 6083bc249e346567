/** One entry of the sidebar: a link, or a submenu that opens in place or, in the collapsed column, beside it. */
import { ChevronRight } from 'lucide-react';
import { useId, useState, type MouseEvent } from 'react';
import { useLocation } from 'wouter';
import { ROUTES } from '@/common/routing/routes';
import {
  entryMark,
  routeMark,
  type MenuEntry,
  type MenuMark,
  type MenuRoute,
  type SubMenu,
} from '@/common/routing/sidebar-menu';
import { mergeClassNames } from '@/common/ui/class-names';
import { PageLink } from '@/common/ui/controls/page-link';
import { Tooltip, TooltipContent, TooltipTrigger } from '@/common/ui/overlays/tooltip';
import { JukeboxPendingBadge } from '@/features/jukebox/public/pending-badge';
import { EditableLine } from './editable-line';
import { GroupTitle, SidebarFlyout } from './sidebar-flyout';
import { SidebarIcon } from './sidebar-icons';

interface SidebarMenuItemProps {
  /** As filtered for the session. */
  menuItem: MenuEntry;
  isCollapsed: boolean;
  /** The user followed a link. */
  onNavigate: () => void;
}

/**
 * The mark sets the fill as well as `aria-current`: 'page' gives the solid accent, 'true' the soft
 * one, and no mark leaves the plain row. Both filled looks repeat their colours under hover, or
 * the grey hover of the base classes would show on the current entry.
 */
const rowLook = (mark: MenuMark, isCollapsed: boolean) =>
  mergeClassNames(
    'relative flex h-8 w-full items-center gap-2.5 rounded-control px-2.5 text-left text-secondary select-none hover:bg-hovered hover:text-main',
    isCollapsed && 'justify-center px-0',
    mark === 'page' &&
      'bg-accent bg-(image:--accent-image) font-semibold text-on-accent hover:bg-accent hover:text-on-accent',
    mark === 'true' && 'bg-accent-soft font-medium text-accent-tone hover:bg-accent-soft hover:text-accent-tone',
  );

/**
 * Chooses the form of the entry. One with a submenu goes to `SubMenuItem`; the rest become a link,
 * wrapped in a tooltip when collapsed and in `EditableLine` otherwise. The location is read before
 * that branch, so the hook runs on every render.
 */
export function SidebarMenuItem({ menuItem, isCollapsed, onNavigate }: SidebarMenuItemProps) {
  const [current] = useLocation();
  const { path, href, label, subMenu } = menuItem;
  const mark = entryMark(current, menuItem);
  // Spreading `subMenu` back in gives the object a type in which it is required, as
  // `SubMenuItemProps` demands, without a cast.
  if (subMenu)
    return (
      <SubMenuItem entry={{ ...menuItem, subMenu }} mark={mark} isCollapsed={isCollapsed} onNavigate={onNavigate} />
    );

  // `href` changes just the target; icon and badge still go by `path`. The collapsed label stays
  // in the markup as `sr-only` text, so the link keeps its accessible name beside a bare icon.
  const link = (
    <PageLink href={href ?? path} aria-current={mark} className={rowLook(mark, isCollapsed)} onClick={onNavigate}>
      <SidebarIcon path={path} />
      <span className={isCollapsed ? 'sr-only' : 'truncate'}>{label}</span>
      {path === ROUTES.JUKEBOX && <JukeboxPendingBadge collapsed={isCollapsed} active={mark === 'page'} />}
    </PageLink>
  );
  return (
    <li>
      {isCollapsed ? <NamedBeside label={label}>{link}</NamedBeside> : <EditableLine path={path}>{link}</EditableLine>}
    </li>
  );
}

/**
 * The child is handed over as the trigger's own element, so it has to be a single element and not
 * text or a list.
 */
const NamedBeside = ({ label, children }: { label: string; children: React.ReactElement }) => (
  <Tooltip>
    <TooltipTrigger render={children} />
    <TooltipContent side="right" sideOffset={8}>
      {label}
    </TooltipContent>
  </Tooltip>
);

interface SubMenuItemProps extends Omit<SidebarMenuItemProps, 'menuItem'> {
  entry: MenuEntry & { subMenu: SubMenu };
  mark: MenuMark;
}

/**
 * Holds the state of both forms, the list in place and the flyout. Collapsing the column swaps the
 * markup but not the component, so a list that was open is open again when the column widens.
 */
function SubMenuItem({ entry, mark, isCollapsed, onNavigate }: SubMenuItemProps) {
  const { path, label, subMenu } = entry;
  const [isOpen, setOpen] = useState(false);
  // Openness and position share one object, so the flyout gets its place in the same update that
  // opens it. Closing keeps `top` and `left` and changes `isOpen` alone.
  const [flyout, setFlyout] = useState({ isOpen: false, top: 0, left: 0 });
  const listId = useId();

  if (isCollapsed) {
    const toggleFlyout = ({ currentTarget }: MouseEvent) => {
      // Measured at each click, because the menu scrolls and the row may have moved. A button
      // whose right edge is at 44 puts the flyout at `left` 52.
      const { top, right } = currentTarget.getBoundingClientRect();
      setFlyout((before) => ({ isOpen: !before.isOpen, top, left: right + 8 }));
    };
    return (
      <li>
        <NamedBeside label={label}>
          <button
            type="button"
            aria-label={label}
            aria-haspopup="dialog"
            aria-expanded={flyout.isOpen}
            className={rowLook(mark, true)}
            onClick={toggleFlyout}
          >
            <SidebarIcon path={path} />
            <span
              aria-hidden
              className={mergeClassNames(
                'absolute right-1 bottom-1 size-1.5 rounded-full bg-accent-tone',
                mark === 'page' && 'bg-on-accent',
              )}
            />
          </button>
        </NamedBeside>
        <SidebarFlyout
          entry={entry}
          state={flyout}
          onClose={() => setFlyout((before) => ({ ...before, isOpen: false }))}
          onNavigate={onNavigate}
        />
      </li>
    );
  }

  // Serves flat and grouped submenus alike. Paths are the keys, so they must be unique within one
  // list.
  const lines = (routes: readonly MenuRoute[]) =>
    routes.map((route) => <SubMenuLine key={route.path} route={route} onNavigate={onNavigate} />);
  // The closed list stays rendered so that its height can animate between 0fr and 1fr; `inert`
  // keeps its links out of the tab order meanwhile. `min-h-0` with `overflow-hidden` on the inner
  // list lets the grid row shrink to nothing.
  return (
    <li>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={listId}
        className={rowLook(mark, false)}
        onClick={() => setOpen(!isOpen)}
      >
        <SidebarIcon path={path} />
        <span className="flex-1 truncate">{label}</span>
        <ChevronRight
          aria-hidden
          className={mergeClassNames('size-3.5 shrink-0 transition-[rotate] duration-200', isOpen && 'rotate-90')}
        />
      </button>
      <div
        id={listId}
        inert={!isOpen}
        // Opened near the foot of the column it would lie below its edge.
        onTransitionEnd={({ currentTarget, propertyName }) => {
          // The event comes once per property, and also bubbles up from the lines inside. Waiting
          // for the rows means the full height is there to scroll to; 'nearest' moves nothing if
          // the list is already in view.
          if (isOpen && propertyName === 'grid-template-rows') currentTarget.scrollIntoView({ block: 'nearest' });
        }}
        className={mergeClassNames(
          'grid transition-[grid-template-rows,opacity] duration-200',
          isOpen ? 'grid-rows-[1fr]' : 'grid-rows-[0fr] opacity-0',
        )}
      >
        <ul className="ml-4.5 min-h-0 overflow-hidden border-l border-line pl-2">
          {subMenu.routes
            ? lines(subMenu.routes)
            : subMenu.groups?.map(({ groupTitle, routes }) => (
                <li key={groupTitle}>
                  <GroupTitle>{groupTitle}</GroupTitle>
                  <ul>{lines(routes)}</ul>
                </li>
              ))}
        </ul>
      </div>
    </li>
  );
}

/**
 * Either mark tints the text and the dot, and 'page' adds the soft fill. Editing goes by
 * `route.path` even where `href` leads elsewhere.
 */
function SubMenuLine({ route, onNavigate }: { route: MenuRoute; onNavigate: () => void }) {
  const mark = routeMark(useLocation()[0], route);
  return (
    <li className="first:pt-0.5">
      <EditableLine path={route.path}>
        <PageLink
          href={route.href ?? route.path}
          title={route.description}
          aria-current={mark}
          className={mergeClassNames(
            'flex h-7.5 items-center gap-2 rounded-control px-2 text-secondary hover:bg-hovered hover:text-main',
            mark && 'font-medium text-accent-tone hover:text-accent-tone',
            mark === 'page' && 'bg-accent-soft hover:bg-accent-soft',
          )}
          onClick={onNavigate}
        >
          <span
            aria-hidden
            className={mergeClassNames('size-1 shrink-0 rounded-full bg-line-strong', mark && 'bg-accent-tone')}
          />
          <span className="truncate">{route.label}</span>
        </PageLink>
      </EditableLine>
    </li>
  );
}
