/** "Más acciones" in a page's heading: entries in groups, each for those who may use it. */
import { ChevronDown, LoaderCircle, type LucideIcon } from 'lucide-react';
import { Fragment } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { AccessKey } from '../access/access-tree';
import { allowsAction, type SensitiveAction } from '../access/sensitive-actions';
import { canAccessNode } from '../access/session-access';
import { useAuthStore } from '../session/session';
import { Button } from '../ui/controls/button';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../ui/overlays/dropdown-menu';

export interface PageMenuEntry {
  access: AccessKey;
  /** Has to be allowed too. */
  accion?: SensitiveAction;
  /**
   * Identifies the entry as well as naming it: PageMenu matches permitted entries by label and
   * uses it as the React key, so it has to be unique across all groups of one menu, not just
   * within its own.
   */
  label: string;
  detail: string;
  Icon: LucideIcon;
  /**
   * Not reached while `busyLabel` is set, because the item is disabled then.
   */
  onClick: () => void;
  /** In place of the label while the entry's work runs. */
  busyLabel?: string | false;
}

/**
 * Whatever is passed besides `groups` is spread onto the trigger button, so a `data-testid` ends
 * up there and not on the opened list.
 */
interface PageMenuProps {
  /** By heading. */
  groups: Readonly<Record<string, readonly PageMenuEntry[]>>;
  'data-testid'?: string;
}

/** Nothing for whoever may use none of the entries. */
export function PageMenu({ groups, ...button }: PageMenuProps) {
  // Flattened so that one store subscription covers every group.
  const all = Object.values(groups).flat();
  // The selector builds a new array on each run. `useShallow` compares the labels one by one, so
  // the menu renders again when the set of permitted entries changes, not on every change of the
  // session store.
  const allowed = useAuthStore(
    useShallow((state) =>
      all
        .filter(({ access, accion }) => canAccessNode(state, access) && (!accion || allowsAction(state, accion)))
        .map(({ label }) => label),
    ),
  );
  // Groups keep their order and lose what isn't permitted. With groups A (x, y) and B (z) and only
  // x allowed, A stays with x and B goes along with its heading. Dropping empty groups here keeps
  // the separator right, as it is drawn before each remaining group but the first.
  const offered = Object.entries(groups)
    .map(([heading, entries]) => ({ heading, entries: entries.filter(({ label }) => allowed.includes(label)) }))
    .filter(({ entries }) => entries.length > 0);
  if (offered.length === 0) return null;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="neutral" className="gap-2" {...button} />}>
        Más acciones
        <ChevronDown aria-hidden />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {offered.map(({ heading, entries }, index) => (
          <Fragment key={heading}>
            {index > 0 && <DropdownMenuSeparator />}
            <DropdownMenuGroup aria-label={heading}>
              <DropdownMenuLabel>{heading}</DropdownMenuLabel>
              {entries.map(({ label, detail, Icon, onClick, busyLabel }) => (
                <DropdownMenuItem key={label} disabled={Boolean(busyLabel)} onClick={onClick} className="gap-3">
                  {busyLabel ? <LoaderCircle aria-hidden className="animate-spin" /> : <Icon aria-hidden />}
                  <span>
                    {busyLabel || label}
                    <span className="block text-xs text-secondary">{detail}</span>
                  </span>
                </DropdownMenuItem>
              ))}
            </DropdownMenuGroup>
          </Fragment>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
