/** What the files of `groups/` are written with. */
import type { ComponentType, ReactNode } from 'react';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';

/** Each file of `groups/` exports one as `group` and becomes a tab of the kit page, at "#<file name>". */
export interface KitGroup {
  title: string;
  /** Laid out in two columns. */
  sections: ComponentType[];
}

interface SectionProps {
  title: string;
  note?: string;
  /** Takes both columns. */
  wide?: boolean;
  children: ReactNode;
}

export const Section = ({ title, note, wide, children }: SectionProps) => (
  <Card className={wide ? 'col-span-full' : undefined}>
    <CardHeader>
      <CardTitle>{title}</CardTitle>
      {note && <CardDescription>{note}</CardDescription>}
    </CardHeader>
    <CardContent className="gap-3">{children}</CardContent>
  </Card>
);

export const Row = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap items-center gap-2">{children}</div>
);
