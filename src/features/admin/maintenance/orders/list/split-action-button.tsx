/** A row's usual action, joined to the menu of its others. */
import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { type RowActionGroups, RowActionsMenu } from '@/common/data-table/row-actions-menu';
import { Button } from '@/common/ui/controls/button';

/**
 * Action is the set of codes that the menu can report, so groups and onAction have to agree on it.
 */
interface SplitActionButtonProps<Action> {
  label: string;
  icon: ReactNode;
  onClick: () => void;
  /** The accessible name of the menu's button. */
  menuLabel: string;
  /** Above the menu's entries. */
  heading?: string;
  groups: RowActionGroups<Action>;
  onAction: (action: Action) => void;
}

/**
 * The two halves report apart: the labelled button calls onClick, and the menu calls onAction with
 * the chosen code. The chevron has no text, so menuLabel is its accessible name. Square inner
 * corners and a single border between them make both look like one control.
 */
export const SplitActionButton = <Action extends string>(props: SplitActionButtonProps<Action>) => (
  <span className="inline-flex">
    <Button variant="neutral" size="small" className="rounded-r-none" icon={props.icon} onClick={props.onClick}>
      {props.label}
    </Button>
    <RowActionsMenu
      label={props.menuLabel}
      heading={props.heading}
      groups={props.groups}
      onAction={props.onAction}
      button={
        <Button
          variant="neutral"
          size="small"
          aria-label={props.menuLabel}
          className="w-7 rounded-l-none border-l-0 px-0"
          icon={<ChevronDown aria-hidden />}
        />
      }
    />
  </span>
);
