/** The heading of a page's tab, with its buttons at the right, above the tab's list. */
import type { ReactNode } from 'react';
import { CardDescription, CardTitle } from '../ui/display/card';

interface TabSectionProps {
  title: string;
  description?: string;
  buttons?: ReactNode;
  children: ReactNode;
}

export const TabSection = ({ title, description, buttons, children }: TabSectionProps) => (
  <section className="flex flex-col gap-3">
    <header className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 px-1">
      <div className="min-w-0">
        <CardTitle>{title}</CardTitle>
        {description && <CardDescription>{description}</CardDescription>}
      </div>
      <div className="flex flex-wrap gap-2 empty:hidden">{buttons}</div>
    </header>
    {children}
  </section>
);
