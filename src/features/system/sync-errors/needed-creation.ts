/**
 * A refused change may need a record whose own creation was refused too, as the close of a drawer needs its opening. The
 * usual advice, to discard a change whose record doesn't exist, would then lose the only copy of a count.
 */
import { compareInstants } from '@/common/days/timestamps';
import type { DeadLetterOp } from '@/common/powersync/dead-letters';
import { describeDeadLetter } from './describe-dead-letter';
import type { DeadLetter } from './replay-dead-letter';
import { readableOps } from './use-dead-letters';

const isCreation = ({ op }: DeadLetterOp) => op === 'PUT';

/** By the id of each record, which no other table uses. The newest refusal counts. */
function refusedCreations(letters: readonly DeadLetter[]): Map<string, DeadLetter> {
  const oldestFirst = letters.toSorted((a, b) => compareInstants(a.createdAt, b.createdAt));
  return new Map(
    oldestFirst.flatMap((letter) => (readableOps(letter) ?? []).filter(isCreation).map(({ id }) => [id, letter])),
  );
}

function adviceFor(letter: DeadLetter, creations: ReadonlyMap<string, DeadLetter>): string | null {
  const needed = (readableOps(letter) ?? [])
    .flatMap(({ id, opData }) => [id, ...Object.values(opData ?? {})])
    .flatMap((value) => creations.get(String(value)) ?? [])
    .filter(({ id }) => id !== letter.id);
  const first = needed.find(({ status }) => status === 'pending');
  if (first)
    return `Reintenta antes «${describeDeadLetter(first).title}» y luego este cambio, que lo necesita. No lo descartes: se perdería.`;
  // Since it was sent again, this one hasn't been tried.
  const isNext = needed.some(
    ({ status, retriedAt }) => status === 'retried' && compareInstants(retriedAt, letter.createdAt) > 0,
  );
  return isNext ? 'Lo que le faltaba ya se volvió a enviar: reintenta ahora este cambio. No lo descartes.' : null;
}

/** What to do first, by the id of the change; only for those that need another one. */
export function adviceOnOrder(letters: readonly DeadLetter[]): ReadonlyMap<string, string> {
  const creations = refusedCreations(letters);
  return new Map(
    letters.flatMap((letter) => {
      const advice = letter.status === 'pending' ? adviceFor(letter, creations) : null;
      return advice ? [[letter.id, advice]] : [];
    }),
  );
}
