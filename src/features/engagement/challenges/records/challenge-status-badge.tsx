import { factOf } from '@/common/text/codes';
import { Badge } from '@/common/ui/display/badge';
import type { Challenge } from './challenge';

const BADGES = {
  DRAFT: { children: 'Borrador', color: 'default' },
  PUBLISHED: { children: 'Publicado', color: 'green' },
  CANCELLED: { children: 'Cancelado', color: 'red' },
} as const;

export const ChallengeStatusBadge = ({ status }: Pick<Challenge, 'status'>) => (
  <Badge {...(factOf(BADGES, status) ?? { children: status })} />
);
