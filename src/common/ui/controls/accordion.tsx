/** Panels that open and close under their headings. */
import { Accordion as Base } from '@base-ui/react/accordion';
import { ChevronDown } from 'lucide-react';
import { mergeClassNames } from '../class-names';

/**
 * Base UI also accepts a function as `className`; `mergeClassNames` needs plain values, so only a
 * string is let through.
 */
type Styled<Props> = Omit<Props, 'className'> & { className?: string };

export const Accordion = Base.Root;

export const AccordionItem = ({ className, ...rest }: Styled<Base.Item.Props>) => (
  <Base.Item {...rest} className={mergeClassNames('border-b border-line last:border-b-0', className)} />
);

/**
 * `className` and the other props go to the trigger, not to the heading around it. The chevron
 * turns by the trigger's own `data-panel-open`, through `group`.
 */
export const AccordionTrigger = ({ className, children, ...rest }: Styled<Base.Trigger.Props>) => (
  <Base.Header className="flex">
    <Base.Trigger
      data-slot="accordion-trigger"
      {...rest}
      className={mergeClassNames(
        'group flex flex-1 items-center justify-between gap-4 rounded-control py-3 text-left font-medium hover:underline data-disabled:pointer-events-none data-disabled:opacity-50',
        className,
      )}
    >
      {children}
      <ChevronDown
        aria-hidden
        className="size-4 shrink-0 text-secondary transition-transform duration-180 group-data-panel-open:rotate-180"
      />
    </Base.Trigger>
  </Base.Header>
);

/**
 * The height animates between 0 and the variable that Base UI sets. `className` goes to the inner
 * element, because padding on the panel itself would keep it from closing to a height of 0.
 */
export const AccordionContent = ({ className, children, ...rest }: Styled<Base.Panel.Props>) => (
  <Base.Panel
    data-slot="accordion-content"
    {...rest}
    className="h-(--accordion-panel-height) overflow-hidden transition-[height] duration-180 data-ending-style:h-0 data-starting-style:h-0"
  >
    <div className={mergeClassNames('pb-4', className)}>{children}</div>
  </Base.Panel>
);
