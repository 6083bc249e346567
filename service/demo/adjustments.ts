/** Days given and taken in the last days: a closure, a courtesy that was undone, an injury and a sanction. */
import type { AdjustmentRequest } from '@/common/rules/membership/adjustments';
import { deductDays, grantDays, judgeGrant, revertAdjustment } from '../books/adjustments';
import { periodsOf } from '../books/memberships';
import type { Bookkeeper } from '../core/bookkeeper';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import { type DemoMember, updateMemberRecords } from './members';

/** Keeps the large gym quick to generate. */
const MAX_CLOSURE_MEMBERS = 150;

export function addAdjustments(demo: DemoBuilder, { accounts }: Essentials, members: readonly DemoMember[]): void {
  const asManager = <T>(daysAgo: number, write: (keeper: Bookkeeper) => T) =>
    demo.book(accounts['gerencia@animo.example']!, demo.at(demo.daysAgo(daysAgo), '11:20'), write);

  function grant(daysAgo: number, to: readonly DemoMember[], gift: Omit<AdjustmentRequest, 'operationId'>) {
    const request = { ...gift, operationId: demo.newId() };
    return asManager(daysAgo, (keeper) =>
      to.flatMap(({ id }) => {
        const verdict = judgeGrant(keeper, id, request);
        return typeof verdict === 'string' ? [] : [grantDays(keeper, verdict, request)];
      }),
    );
  }

  // Current through all of these days, so that no adjustment changes who could enter.
  const steady = members.filter(({ isCurrent, since }) => isCurrent && since <= demo.daysAgo(10));
  const closed = steady.filter(({ branch }) => branch === 'juriquilla').slice(0, MAX_CLOSURE_MEMBERS);
  const others = steady.filter(({ branch, until }) => branch === 'centro' && until >= demo.daysAgo(-10)).slice(0, 6);

  grant(7, closed, {
    days: 2,
    reasonCode: 'MAINTENANCE_CLOSURE',
    reasonNote: 'Área de pesas de Juriquilla cerrada por el cambio de piso',
    closureStartDate: demo.daysAgo(9),
    closureEndDate: demo.daysAgo(8),
  });
  const mistaken = grant(5, others.slice(2), {
    days: 7,
    reasonCode: 'COURTESY',
    reasonNote: 'Promoción de referidos, capturada a los socios equivocados',
  });
  asManager(4, (keeper) => mistaken.forEach((row) => revertAdjustment(keeper, row)));
  grant(3, others.slice(0, 1), { days: 10, reasonCode: 'MEDICAL', reasonNote: 'Esguince de tobillo, trajo receta' });

  const reasonNote = 'Prestó su acceso a otra persona tras dos avisos';
  asManager(1, (keeper) => {
    const isInLastPeriod = ({ person }: DemoMember) => periodsOf(keeper, person.id).at(-1)!.startDate <= demo.today;
    const sanctioned = others.slice(1).find(isInLastPeriod);
    if (sanctioned) deductDays(keeper, { operationId: demo.newId(), memberId: sanctioned.id, days: 5, reasonNote });
  });
  // Each adjustment left its member's record as of its own day.
  updateMemberRecords(demo, [...closed, ...others]);
}
