/** A member with given membership periods, written straight into the store: far quicker than selling them. */
import { randomUUID } from 'node:crypto';
import { addDaysToDay } from '@/common/days/calendar-days';
import { members, membershipHistory } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { projectMember } from '../books/memberships';
import { Clock } from '../core/clock';
import { gymDay } from '../core/gym-days';
import type { Store } from '../core/store';

/** First and last day, counted from today. */
export type TestPeriod = [start: number, end: number, status?: 'FROZEN'];

/** By default in the gym's first branch. Returns the member's id. */
export function addMemberWith(store: Store, periods: TestPeriod[], more: { email?: string; branchId?: string } = {}) {
  const branch = store.get<{ id: string; gym_id: string }>('SELECT id, gym_id FROM "BRANCHES" ORDER BY rowid')!;
  const { gym_id } = branch;
  const keeper = { store, clock: new Clock(), session: { gymId: gym_id, userId: '' } };
  const day = (days: number) => addDaysToDay(gymDay(keeper), days);
  return store.transaction(() => {
    const user_id = store.insert(users, { gym_id, name: 'Ximena', email: more.email, password_hash: '' });
    const id = store.insert(members, {
      gym_id,
      user_id,
      member_number: randomUUID(),
      join_date: day(-90),
      preferred_branch_id: more.branchId ?? branch.id,
    });
    for (const [start, end, status = 'ACTIVE' as const] of periods) {
      const dates = { start_date: day(start), expiration_date: day(end) };
      store.insert(membershipHistory, { gym_id, user_id, ...dates, payment_method: 'CASH', status });
    }
    projectMember(keeper, user_id);
    return id;
  });
}
