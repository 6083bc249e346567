/** A part of the cut that opens under its heading; what it comes to stands beside the heading. */
import type { ReactNode } from 'react';
import { AccordionContent, AccordionItem, AccordionTrigger } from '@/common/ui/controls/accordion';

interface CollapsibleSectionProps {
  id: string;
  title: string;
  summary: ReactNode;
  children: ReactNode;
}

export const CollapsibleSection = ({ id, title, summary, children }: CollapsibleSectionProps) => (
  <AccordionItem value={id}>
    <AccordionTrigger>
      <span className="flex-1">{title}</span>
      <span className="font-normal text-secondary tabular-nums">{summary}</span>
    </AccordionTrigger>
    <AccordionContent>{children}</AccordionContent>
  </AccordionItem>
);
