/** One of the cards of the employee discount page. */
import type { ReactNode } from 'react';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';

/**
 * The title is both the visible heading and the card's accessible name, so the two can't drift
 * apart. Spacing between the children comes from the card's content, not from the callers.
 */
export const SettingsCard = ({
  title,
  description,
  children,
}: {
  title: string;
  description: string;
  children: ReactNode;
}) => (
  <Card aria-label={title}>
    <CardHeader className="flex-col gap-y-0">
      <CardTitle>{title}</CardTitle>
      <CardDescription>{description}</CardDescription>
    </CardHeader>
    <CardContent className="gap-1.5">{children}</CardContent>
  </Card>
);
