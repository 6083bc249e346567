/** Who has a number on the terminals: current members, some expired ones, and the staff who use no account. */
import { composeFolio, FOLIO_PAD, folioPrefix } from '@/common/text/folios';
import { memberFolios } from '@main/powersync/tables/gym.tables';
import { members } from '@main/powersync/tables/members.tables';
import { projectMember } from '../books/memberships';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';

/** For each branch. The desk starts evicting at 1,350. */
const MOST_PERSONS = 1200;
const FIRST_NUMBER = 1001;

/** Staff pass the door through a member record without a membership. */
function addStaffAccessRecords(demo: DemoBuilder, { branchIds, accounts }: Essentials): void {
  const { store } = demo;
  const branchId = branchIds.centro;
  const year = Number(demo.today.slice(0, 4));
  const staff = store.all<{ user_id: string }>('SELECT user_id FROM "EMPLOYEES" WHERE branch_id = ?', branchId);
  for (const { user_id } of staff.filter((one) => !Object.values(accounts).includes(one.user_id))) {
    const { last_number } = store.get<{ last_number: number }>(
      `UPDATE ${memberFolios.name} SET last_number = last_number + 1 WHERE branch_id = ? AND year = ? RETURNING last_number`,
      branchId,
      year,
    )!;
    demo.add(members, {
      user_id,
      member_number: composeFolio(folioPrefix('QRO', year), last_number, FOLIO_PAD),
      join_date: demo.today,
      preferred_branch_id: branchId,
      created_at: demo.at(demo.today, 0),
    });
    demo.book(user_id, demo.at(demo.today, 0), (keeper) => projectMember(keeper, user_id));
  }
}

export function addTerminalNumbers(demo: DemoBuilder, gym: Essentials): void {
  addStaffAccessRecords(demo, gym);
  let number = FIRST_NUMBER;
  for (const branchId of Object.values(gym.branchIds)) {
    // Staff first, then by expiry: those who left long ago are the ones without a number. The most recently expired
    // member has one also in a gym with more current members than fit.
    const holders = demo.store.all<{ id: string; mayEnter: number }>(
      `WITH branch AS (SELECT *, membership_expiration_date AS last_day FROM members
                       WHERE preferred_branch_id = ? AND status <> 'CANCELLED')
       SELECT id, last_day IS NULL OR membership_status = 'ACTIVE' AS mayEnter FROM branch
       ORDER BY last_day IS NOT NULL,
         id IS NOT (SELECT id FROM branch WHERE membership_status = 'EXPIRED' ORDER BY last_day DESC LIMIT 1),
         last_day DESC LIMIT ?`,
      branchId,
      MOST_PERSONS,
    );
    for (const { id, mayEnter } of holders) {
      const text = String(number++);
      demo.store.update(members, id, {
        device_employee_no: text,
        device_person_id: text,
        access_control_status: mayEnter ? 'ACTIVE' : 'INACTIVE',
        last_synced_at: demo.at(demo.today, 0),
      });
    }
  }
}
