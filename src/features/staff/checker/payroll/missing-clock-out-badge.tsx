import { CircleAlert } from 'lucide-react';
import { Badge } from '@/common/ui/display/badge';

/** Marks a shift without an exit, which counts 0 hours. */
export const MissingClockOutBadge = ({ title, children }: { title: string; children: string }) => (
  <Badge color="red" title={title}>
    <CircleAlert aria-hidden />
    {children}
  </Badge>
);
