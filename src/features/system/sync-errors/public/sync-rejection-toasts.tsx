/** Tells as soon as the server refuses a change for good, and leads to where it is kept. */
import { useEffect, useRef, type ReactNode } from 'react';
import { useLocation } from 'wouter';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { compareInstants } from '@/common/days/timestamps';
import { DEAD_LETTER_TABLE } from '@/common/powersync/dead-letters';
import { camelizeRow } from '@/common/powersync/rows';
import { readRows } from '@/common/replica/read-rows';
import { useReplicaWatch } from '@/common/replica/use-replica-watch';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { toast } from '@/common/ui/feedback/toast';
import { describeDeadLetter, type RefusedChange } from '../describe-dead-letter';
import { type LinkedSale, refusedPersonOf, refusedPersonText, SALES_OF_PERSON } from '../refused-person';
import { readableOps } from '../use-dead-letters';

const LIMIT = 20;
const TOAST_MS = 10_000;

/** For most cashiers, who can't open that page. */
const ASK = 'Pide a quien administra que lo revise en Errores de sincronización, en esta computadora.';

const READ_NEWEST = `
  SELECT id, status_code, table_name, op_type, row_id, error_message, ops_json, created_at
  FROM ${DEAD_LETTER_TABLE} WHERE status = 'pending' AND deleted_at IS NULL
  ORDER BY ${expresionDeInstante('created_at', 'DESC')} LIMIT ${LIMIT}`;

interface NewestRefusal extends RefusedChange {
  id: string;
  createdAt: string;
}

interface Announced {
  ids: Set<string>;
  /** What is older was there before, beyond the rows that were read: it is no news when it moves up. */
  since: string;
}

/** A refused person and their member record. What the door noted on them later is refused too, and is no news. */
const refusedPeople = (refusals: readonly NewestRefusal[]) =>
  new Set(
    refusals.flatMap((refusal) =>
      refusedPersonOf(refusal) ? (readableOps({ opsJson: refusal.opsJson! }) ?? []).map(({ id }) => id) : [],
    ),
  );

export function SyncRejectionToasts() {
  const [path, navigate] = useLocation();
  const announced = useRef<Announced | null>(null);
  const shown = useRef<string[]>([]);
  const mayReview = useOpensPage()(ROUTES.SETTINGS.SYNC_ERRORS);
  // The page shows the same information, and the toasts would cover its buttons.
  const isReviewing = path === ROUTES.SETTINGS.SYNC_ERRORS;

  useEffect(() => {
    if (!isReviewing) return;
    shown.current.forEach(toast.dismiss);
    shown.current = [];
  }, [isReviewing]);

  const announce = (kind: 'warning' | 'error', title: string, description?: ReactNode) => {
    const review = () => navigate(ROUTES.SETTINGS.SYNC_ERRORS);
    shown.current.push(
      toast[kind](title, {
        description,
        // On the page it is only told that there is something new.
        ...(!isReviewing && { duration: TOAST_MS }),
        ...(mayReview && !isReviewing && { action: { label: 'Revisar', onClick: review } }),
      }),
    );
  };

  async function tell(refusal: NewestRefusal): Promise<void> {
    const { title, reason } = describeDeadLetter(refusal);
    const person = refusedPersonOf(refusal);
    const sales = person && (await readRows<LinkedSale>(SALES_OF_PERSON, [person.userId]).catch(() => []));
    const loss = sales && refusedPersonText(person, refusal.statusCode, sales);
    announce(
      'error',
      `${title}.`,
      <>
        <span className="block">{reason}</span>
        {loss && <span className="block">{loss}</span>}
        {!isReviewing && (mayReview ? 'Guardado en Errores de sincronización para reintentar.' : ASK)}
      </>,
    );
  }

  useReplicaWatch(READ_NEWEST, [], {
    onResult(rows) {
      const newest = rows.map((row) => camelizeRow<NewestRefusal>(row));
      if (!announced.current) {
        const since = newest.length === LIMIT ? newest.at(-1)!.createdAt : '';
        announced.current = { ids: new Set(newest.map(({ id }) => id)), since };
        if (newest.length > 0)
          announce(
            'warning',
            `Hay ${newest.length} cambio(s) rechazado(s) por el servidor pendientes de revisión.`,
            mayReview ? undefined : ASK,
          );
        return;
      }
      const { ids, since } = announced.current;
      const people = refusedPeople(newest);
      // The newest last, where it is seen first.
      for (const refusal of newest.toReversed()) {
        if (ids.has(refusal.id) || compareInstants(refusal.createdAt, since) <= 0) continue;
        ids.add(refusal.id);
        if (refusal.opType !== 'PATCH' || !people.has(refusal.rowId)) void tell(refusal);
      }
    },
  });
  return null;
}
