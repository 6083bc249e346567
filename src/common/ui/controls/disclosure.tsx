/** One panel that opens under its heading: a help text, a rarely needed field. */
import type { ReactNode } from 'react';
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from './accordion';

interface DisclosureProps {
  title: ReactNode;
  /** Without it the panel starts closed and keeps its own state. */
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  className?: string;
  children: ReactNode;
}

export const Disclosure = ({ title, open, onOpenChange, className, children }: DisclosureProps) => (
  <Accordion
    value={open === undefined ? undefined : open ? [0] : []}
    onValueChange={(opened) => onOpenChange?.(opened.length > 0)}
    className={className}
  >
    <AccordionItem value={0}>
      <AccordionTrigger>{title}</AccordionTrigger>
      <AccordionContent className="text-sm text-secondary">{children}</AccordionContent>
    </AccordionItem>
  </Accordion>
);
