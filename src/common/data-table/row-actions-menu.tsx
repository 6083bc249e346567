/** The "…" menu in the actions column of a row. */
import { Ellipsis, type LucideIcon } from 'lucide-react';
import { cloneElement, type ComponentProps, Fragment, type ReactElement, useEffect, useRef, useState } from 'react';
import { Button } from '../ui/controls/button';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../ui/overlays/dropdown-menu';

interface RowAction<Action> {
  action: Action;
  label: string;
  /** Says more than the label, under the pointer. */
  title?: string;
  Icon: LucideIcon;
  isDestructive?: boolean;
  isDisabled?: boolean;
  /** Of its group, whose first offered entry has it. */
  groupHeading?: string;
}

/** A line separates the groups. `false` stands for an entry that this row doesn't offer. */
export type RowActionGroups<Action> = readonly (readonly (RowAction<Action> | false)[])[];

interface RowActionsMenuProps<Action> {
  /** The button's accessible name. */
  label: string;
  /** Above the entries. */
  heading?: string;
  groups: RowActionGroups<Action>;
  /** In place of the "…" button. */
  button?: ReactElement<ComponentProps<typeof Button>>;
  onAction: (action: Action) => void;
}

export function RowActionsMenu<Action extends string>(props: RowActionsMenuProps<Action>) {
  const { label, heading, groups, onAction } = props;
  // Mounting a menu costs more than the rest of its row, so a plain button stands in until the first click.
  const [isMounted, setMounted] = useState(false);
  const trigger = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!isMounted) return;
    // The focus went with the plain button. Left on nothing, it would be moved to a neighbour, which closes the menu.
    trigger.current?.focus({ preventScroll: true });
    trigger.current?.click();
  }, [isMounted]);

  const offered = groups.map((group) => group.filter((entry) => entry !== false)).filter((group) => group.length > 0);
  if (offered.length === 0) return null;

  const button = props.button ?? (
    <Button
      variant="neutral"
      text
      size="small"
      aria-label={label}
      className="size-7 p-0 align-middle"
      icon={<Ellipsis aria-hidden />}
    />
  );
  if (!isMounted) return cloneElement(button, { 'aria-haspopup': 'menu', onClick: () => setMounted(true) });
  return (
    <DropdownMenu>
      <DropdownMenuTrigger ref={trigger} render={button} />
      <DropdownMenuContent align="end">
        {heading && (
          <>
            <DropdownMenuLabel>{heading}</DropdownMenuLabel>
            <DropdownMenuSeparator />
          </>
        )}
        {offered.map((group, index) => (
          <Fragment key={group[0]!.action}>
            {index > 0 && <DropdownMenuSeparator />}
            {group[0]!.groupHeading && <DropdownMenuLabel>{group[0]!.groupHeading}</DropdownMenuLabel>}
            {group.map(({ action, label: text, title, Icon, isDestructive, isDisabled }) => (
              <DropdownMenuItem
                key={action}
                title={title}
                disabled={isDisabled}
                variant={isDestructive ? 'destructive' : 'default'}
                onClick={() => onAction(action)}
              >
                <Icon aria-hidden />
                {text}
              </DropdownMenuItem>
            ))}
          </Fragment>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
