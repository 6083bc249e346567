/**
 * Compares a branch's terminals with the gym's books, once every queue is empty. It shares no code with the program, and
 * reads the periods that were paid, not the status that the server derives from them.
 */
import type { Queries } from '../core/rows';
import type { SimulatedTerminal } from '../devices/terminal/simulated-terminal';

const MAY_ENTER = `SELECT m.id, m.device_employee_no AS number FROM members m
  WHERE m.deleted_at IS NULL AND m.preferred_branch_id = :branchId AND (
    EXISTS (SELECT 1 FROM "EMPLOYEES" e
      WHERE e.user_id = m.user_id AND e.gym_id = m.gym_id AND e.is_active = 1 AND e.deleted_at IS NULL
        AND substr(e.start_date, 1, 10) <= :day AND (e.end_date IS NULL OR substr(e.end_date, 1, 10) >= :day))
    OR m.status NOT IN ('SUSPENDED', 'CANCELLED') AND EXISTS (SELECT 1 FROM "MEMBERSHIP_HISTORY" paid LEFT JOIN sales s ON s.id = paid.sale_id
      WHERE paid.user_id = m.user_id AND paid.deleted_at IS NULL AND paid.status = 'ACTIVE'
        AND substr(paid.start_date, 1, 10) <= :day AND substr(paid.expiration_date, 1, 10) >= :day
        AND COALESCE(s.status, '') <> 'CANCELLED')
    AND NOT EXISTS (SELECT 1 FROM "MEMBERSHIP_HISTORY" paused
      WHERE paused.user_id = m.user_id AND paused.deleted_at IS NULL AND paused.status = 'FROZEN'
        AND substr(paused.expiration_date, 1, 10) >= :day))`;

interface Person {
  id: string;
  /** On the terminals. Whoever never bought or synced where they are has none, and isn't missed. */
  number: string | null;
}

/**
 * What is wrong at the branch's doors on the gym's day, in words; empty when they admit whom they should. Two differences
 * are no fault: the doors of a former branch still admit a member who has moved, and somebody hired while their membership
 * has ended gets in at the second try.
 */
export function wrongAtTheDoors(
  store: Pick<Queries, 'sql'>,
  doors: readonly SimulatedTerminal[],
  where: { branchId: string; day: string },
): string[] {
  const people = store.sql.prepare(MAY_ENTER).all(where) as Person[];
  const allowed = new Set(people.map(({ number }) => number));
  return doors.flatMap((door) => [
    ...people
      .filter(({ number }) => number && !door.wouldAdmit(number))
      .map(({ id, number }) => `${door.state.name} refuses ${number} (member ${id})`),
    ...Object.values(door.state.persons)
      .filter(({ employeeNo }) => door.wouldAdmit(employeeNo) && !allowed.has(employeeNo))
      .map(({ employeeNo, name }) => `${door.state.name} admits ${employeeNo} (${name})`),
  ]);
}
