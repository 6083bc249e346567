/** A challenge that the gym sets its members in the member app, and the words for its values. */
import { formatInZone } from '@/common/days/date-texts';
import { leerMarcaDeTiempo, toIsoInstant } from '@/common/days/timestamps';
import { type ChallengePrize, parsePrizes } from '@/common/rules/challenges/challenge-rules';
import { labelOf } from '@/common/text/codes';
import { formatCount } from '@/common/text/counts';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { gymChallenges, type gymChallengeWinners } from '@main/powersync/tables/engagement.tables';
import type { ChallengeKind, ChallengeMetric, ChallengeValidation } from '@main/powersync/tables/enums';
import { recordOf } from '@main/powersync/tables/rows';

/**
 * The stored row holds its prizes as JSON text, so that column is taken out of the record type and
 * put back as a parsed list. A raw row becomes a Challenge only through parseChallengeRow.
 */
export interface Challenge extends Omit<RecordOf<typeof gymChallenges>, 'prizes'> {
  prizes: ChallengePrize[];
}

/**
 * What a form may set. The id, gym, status and timestamps are left out because createChallenge
 * fills them in itself.
 */
export type ChallengeInput = Pick<
  Challenge,
  'title' | 'description' | 'metric' | 'goal' | 'kind' | 'startsAt' | 'endsAt' | 'requiresValidation' | 'prizes'
>;

/** Only the server creates one, always with these. */
export type ChallengeWinner = RecordOf<typeof gymChallengeWinners> & {
  rank: number;
  displayName: string;
  prize: string;
  redemptionCode: string;
};

/**
 * The list, the single record and the check before an edit all read through here, so they agree on
 * the same shape. A start that can't be turned into an instant becomes an empty string, which
 * keeps the field a string for text comparison.
 */
export function parseChallengeRow(row: SqlRow): Challenge {
  const challenge = recordOf(gymChallenges, row);
  // The start in ISO form, because it is compared with the member app's as text.
  return { ...challenge, startsAt: toIsoInstant(challenge.startsAt) ?? '', prizes: parsePrizes(challenge.prizes) };
}

/**
 * Typed over the whole enum, so a new metric doesn't compile until it has its words here.
 */
export const METRIC_LABELS: Readonly<Record<ChallengeMetric, string>> = {
  entrenamientos: 'Entrenamientos',
  volumen_kg: 'Volumen (kg)',
  series: 'Series',
  minutos: 'Minutos',
  asistencias: 'Asistencias',
};

export const KIND_LABELS: Readonly<Record<ChallengeKind, string>> = {
  individual: 'Individual (competitivo)',
  collective: 'Colectivo (colaborativo)',
};

export const VALIDATION_LABELS: Readonly<Record<ChallengeValidation, string>> = {
  none: 'Sin validación',
  start: 'Validar inicio',
  start_and_finish: 'Validar inicio y fin',
};

/**
 * Keyed by plain string, unlike the tables above, so the compiler doesn't notice a delivery status
 * without words.
 */
export const CHALLENGE_DELIVERY_LABELS: Readonly<Record<string, string>> = {
  pending: 'Enviando a la app…',
  delivered: 'Visible en la app',
  rejected: 'La app rechazó el reto',
  failed: 'No llegó a la app',
  no_partner: 'Sin integración con la app',
};

/** For whoever may not bring them in. */
export const ASK_FOR_WINNERS =
  'Este reto ofrecía premios. Pídele a un encargado que traiga a los ganadores desde la app.';

/**
 * A null status is looked up as an empty text and so isn't a failure; neither are 'pending' and
 * 'delivered'.
 */
export const hasDeliveryFailed = ({ nuboDeliveryStatus }: Pick<Challenge, 'nuboDeliveryStatus'>): boolean =>
  ['rejected', 'failed', 'no_partner'].includes(nuboDeliveryStatus ?? '');

export const formatGoal = ({ metric, goal }: Challenge): string =>
  `${labelOf(METRIC_LABELS, metric)} · meta ${formatCount(goal)}`;

/** On this computer's calendar, like the form's fields. */
export function formatChallengeWindow({ startsAt, endsAt }: Challenge, month: 'short' | 'long' = 'short'): string {
  // A date that is absent or unreadable arrives as null and shows as a dash, so the window keeps
  // both its sides.
  const dayOf = (instant: number | null) =>
    instant === null ? '—' : formatInZone(instant, { day: '2-digit', month, year: 'numeric' });
  return `${dayOf(leerMarcaDeTiempo(startsAt))} → ${dayOf(leerMarcaDeTiempo(endsAt))}`;
}

/**
 * Ranks count from 1 and the medals from 0: rank 1 reads index 0 and gets gold, while rank 4 reads
 * index 3, finds nothing and becomes "#4".
 */
export const placeOf = (rank: number): string => ['🥇', '🥈', '🥉'][rank - 1] ?? `#${rank}`;
