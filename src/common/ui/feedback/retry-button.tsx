/** Stands beside what could not be read or done. */
import type { ComponentProps } from 'react';
import { Button } from '../controls/button';

export const RetryButton = (props: Omit<ComponentProps<typeof Button>, 'variant' | 'size' | 'children'>) => (
  <Button variant="neutral" size="small" {...props}>
    Reintentar
  </Button>
);
