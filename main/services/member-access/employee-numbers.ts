/** Chooses the number of a new person: one that no member has and that is free on every door of the branch. */
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import type { IsapiClient } from '../isapi/isapi-client';

const NUMBER_FLOOR = 1000;
/** What a terminal accepts in one search. */
const WINDOW_SIZE = 30;
const WINDOWS_ASKED = 3;

/** A number typed at a terminal may be too long to count on from. */
const HIGHEST_NUMBER_SQL = `SELECT MAX(CAST(device_employee_no AS INTEGER)) AS highest FROM members
  WHERE device_employee_no > '' AND +deleted_at IS NULL AND length(device_employee_no) <= 15`;

type NumberSearch = Pick<IsapiClient, 'findExistingEmployeeNos'>;

export function createEmployeeNumbers({ replica, clock, auditLog }: AccessContext) {
  async function firstFreeFrom(first: number, client: IsapiClient, siblings: readonly NumberSearch[]) {
    const answering = new Set(siblings);
    let candidate = first;
    try {
      for (let asked = 0; asked < WINDOWS_ASKED; asked++, candidate += WINDOW_SIZE) {
        const window = Array.from({ length: WINDOW_SIZE }, (_, offset) => String(candidate + offset));
        const held = [await client.findExistingEmployeeNos(window)];
        for (const sibling of answering) {
          try {
            held.push(await sibling.findExistingEmployeeNos(window));
          } catch (error) {
            answering.delete(sibling);
            auditLog('GENERATE_EMPLOYEE_NO_SIBLING_QUERY_FAILED', { error: messageOf(error) });
          }
        }
        const free = window.find((number) => !held.some((numbers) => numbers.has(number)));
        if (free) return Number(free);
      }
      // The last resort: the list of a full terminal takes about a minute.
      const numbers = (await client.getAllPersons()).map(({ employeeNo }) => Number(employeeNo) + 1);
      return Math.max(candidate, ...numbers.filter(Number.isSafeInteger));
    } catch (error) {
      // If it is taken after all, the terminal says so when the person is added.
      auditLog('GENERATE_EMPLOYEE_NO_DEVICE_QUERY_FAILED', { error: messageOf(error) });
      return candidate;
    }
  }

  /** @param after a number that turned out to be taken */
  return async function generateNumericEmployeeNo(
    client: IsapiClient,
    after: string | undefined,
    siblings: readonly NumberSearch[],
  ): Promise<string> {
    let maxFromDb: number;
    try {
      const row = await replica.getOptional<{ highest: number | null }>(HIGHEST_NUMBER_SQL);
      maxFromDb = Math.max(NUMBER_FLOOR, row?.highest ?? 0);
    } catch (error) {
      auditLog('GENERATE_NUMERIC_EMPLOYEE_NO_ERROR', { error: messageOf(error) });
      return String(clock.now()).slice(-7);
    }
    const generated = String(await firstFreeFrom(Math.max(maxFromDb, Number(after ?? 0)) + 1, client, siblings));
    auditLog('GENERATE_NUMERIC_EMPLOYEE_NO', { maxFromDb, despuesDe: after, generated });
    return generated;
  };
}
