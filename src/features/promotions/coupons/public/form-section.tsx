/** A numbered section of a long form dialog, with the dialog's two columns. */
import type { ComponentProps, ReactNode } from 'react';
import { SectionHeader } from '@/common/ui/display/section-header';

export const FormSection = ({
  children,
  ...header
}: ComponentProps<typeof SectionHeader> & { children: ReactNode }) => (
  <section className="col-span-full mb-3 grid grid-cols-subgrid gap-y-1.5">
    <div className="col-span-full mb-1.5">
      <SectionHeader {...header} />
    </div>
    {children}
  </section>
);
