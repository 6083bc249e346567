/** A small button that explains what stands beside it. */
import { Info } from 'lucide-react';
import type { ReactNode } from 'react';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '@/common/ui/overlays/popover';

/**
 * The title is used twice: as the heading of the popover and as the accessible name of the
 * trigger, which holds nothing but an icon hidden from screen readers.
 */
export const HelpPopover = ({ title, children }: { title: string; children: ReactNode }) => (
  <Popover>
    <PopoverTrigger
      aria-label={title}
      className="inline-flex size-6 shrink-0 items-center justify-center rounded-full text-secondary hover:bg-hovered hover:text-main"
    >
      <Info aria-hidden className="size-3.5" />
    </PopoverTrigger>
    <PopoverContent className="flex w-80 flex-col gap-2 overflow-y-auto text-sm text-secondary [&_strong]:font-semibold [&_strong]:text-main">
      <PopoverTitle className="text-base font-semibold text-main">{title}</PopoverTitle>
      {children}
    </PopoverContent>
  </Popover>
);

/**
 * Adds the "Ej.:" itself, so the children start straight with the example. It renders a paragraph,
 * so they should be inline content.
 */
export const HelpExample = ({ children }: { children: ReactNode }) => (
  <p>
    <span className="font-semibold text-accent-tone">Ej.:</span> {children}
  </p>
);
