/*
 * Draws a challenge's status as a toned label with Spanish words; a status that the table doesn't
 * know appears as its raw text, without a tone.
 */
import { factOf } from '@/common/text/codes';
import { Status } from '@/common/ui/display/status';
import type { Challenge } from './challenge';

const BADGES = {
  DRAFT: { children: 'Borrador', tone: 'off' },
  PUBLISHED: { children: 'Publicado', tone: 'ok' },
  CANCELLED: { children: 'Cancelado', tone: 'danger' },
} as const;

export const ChallengeStatusBadge = ({ status }: Pick<Challenge, 'status'>) => (
  <Status {...(factOf(BADGES, status) ?? { children: status })} />
);
