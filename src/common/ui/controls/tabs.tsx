/** Tabs, and the same control as a filter with its counts. */
import { Tabs as Base } from '@base-ui/react/tabs';
import { formatCount } from '@/common/text/counts';
import { EditHereToggle, useEditHereActive, useIsWithheld } from '../../preview/edit-here';
import { mergeClassNames } from '../class-names';

/**
 * Base UI also takes a function of the state as `className`; here it is narrowed to a string, so
 * that it can be merged with the control's own classes.
 */
type Styled<Props> = Omit<Props, 'className'> & { className?: string };

/**
 * Holds the selected value that the triggers and panels below it share, so both must stand inside
 * it.
 */
export const Tabs = Base.Root;

export const TabsList = ({ className, ...rest }: Styled<Base.List.Props>) => (
  <Base.List
    {...rest}
    className={mergeClassNames('inline-flex h-8 items-stretch gap-0.5 rounded-control bg-recessed p-0.5', className)}
  />
);

interface TabsTriggerProps extends Styled<Base.Tab.Props> {
  /** The tab's access key: while a role is edited in its preview, the tab shows whether the role sees it. */
  access?: string | undefined;
}

/**
 * The toggle stands beside the tab and not in it, because the tab is itself a button and can't
 * hold another control. A withheld tab is only dimmed and can still be chosen. Without `access`
 * there is never a toggle, though both hooks still run, as React wants the same hooks on every
 * render.
 */
export function TabsTrigger({ access, className, ...rest }: TabsTriggerProps) {
  const isEditing = useEditHereActive();
  const isWithheld = useIsWithheld(access);
  return (
    <>
      <Base.Tab
        data-slot="tabs-trigger"
        {...rest}
        className={mergeClassNames(
          'inline-flex flex-1 items-center justify-center gap-1.5 rounded-[6.5px] px-3 text-sm whitespace-nowrap text-secondary select-none',
          'hover:bg-hovered data-active:bg-thumb data-active:font-medium data-active:text-main data-active:shadow-[0_1px_2px_rgb(var(--shade)/16%)]',
          'data-disabled:pointer-events-none data-disabled:opacity-50 [&_svg:not([class*=size-])]:size-4',
          isWithheld && 'opacity-50',
          className,
        )}
      />
      {isEditing && access && (
        <span className="mr-2 flex items-center">
          <EditHereToggle k={access} />
        </span>
      )}
    </>
  );
}

/** How many things stand behind a tab. */
export const TabCount = ({ children }: { children: number }) => (
  <span className="text-xs font-normal text-secondary tabular-nums">{formatCount(children)}</span>
);

/**
 * Belongs to the trigger with the same `value`; Base UI does the matching.
 */
export const TabsContent = ({ className, ...rest }: Styled<Base.Panel.Props>) => (
  <Base.Panel {...rest} className={mergeClassNames('outline-none', className)} />
);
