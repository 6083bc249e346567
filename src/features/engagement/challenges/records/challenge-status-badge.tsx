import { Badge } from '@/common/ui/display/badge';
import type { ChallengeStatus } from '@main/powersync/tables/enums';

const BADGES = {
  DRAFT: { children: 'Borrador', color: 'default' },
  PUBLISHED: { children: 'Publicado', color: 'green' },
  CANCELLED: { children: 'Cancelado', color: 'red' },
} as const;

export const ChallengeStatusBadge = ({ status }: { status: ChallengeStatus }) => <Badge {...BADGES[status]} />;
