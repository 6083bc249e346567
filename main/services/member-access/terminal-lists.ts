/** Reads whole person lists for the validation. A list that can't be believed is left out, with a note for the operator. */
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import type { IsapiClient } from '../isapi/isapi-client';
import { employeeNoText, type IsapiPerson } from '../isapi/isapi-person';
import type { BranchTerminals } from './branch-terminals';
import type { MemberRow } from './member-rows';
import { personsInList, type PersonsOn } from './person-identity';

/**
 * Holds a believed list together with the client that read it, so that a later search asks the
 * same terminal. The list is read once, while `hasFailed` may change afterwards.
 */
export interface TerminalList {
  deviceId: string;
  branchId: string | null;
  client: IsapiClient;
  /** By employee number. */
  persons: Map<string, IsapiPerson>;
  on: PersonsOn;
  /** A search on this terminal has failed, so it isn't asked again. */
  hasFailed?: boolean;
}

export function createTerminalLists({ auditLog }: AccessContext, terminals: BranchTerminals) {
  // The type of the result tells the two outcomes apart: an object is a list to work with, a
  // string is the operator's note on why this door is left out.
  async function listOrNote(door: AccessControlDevice, members: readonly MemberRow[]): Promise<TerminalList | string> {
    const { id: deviceId, name, ipAddress, branchId } = door;
    if (!(await terminals.isDeviceReachable(door))) {
      auditLog('ACCESS_CONTROL_VALIDATE_DEVICE_UNREACHABLE', { deviceId, ipAddress });
      return `«${name}» no responde`;
    }
    try {
      const client = await terminals.clientFor(door);
      const listed = await client.getAllPersons();
      auditLog('ACCESS_CONTROL_VALIDATE_DEVICE_USERS', { deviceId, totalUsersInDevice: listed.length });
      // An empty list is doubtful only when somebody should be on it, so the members of this
      // door's branch with a number are counted. With 0 persons and 3 such members the list is
      // refused; with 0 and 0 it is believed, as on a new terminal.
      const expected = members.filter((member) => member.branchId === branchId && member.deviceEmployeeNo).length;
      if (listed.length > 0 || expected === 0) {
        // The key goes through `employeeNoText`, so whoever looks a person up needs the number in
        // that same form. Of two persons with one number, the later would stay.
        const persons = new Map(listed.map((person) => [employeeNoText(person.employeeNo), person]));
        return { deviceId, branchId, client, persons, on: personsInList(deviceId, persons) };
      }
      auditLog('ACCESS_CONTROL_VALIDATE_DEVICE_UNRELIABLE', {
        deviceId,
        totalUsersInDevice: 0,
        esperadosEnElAparato: expected,
        reason: 'listado vacío con socios dados de alta: no se concluye ausencia',
      });
      return `«${name}» devolvió una lista vacía teniendo ${expected} socio(s) dados de alta`;
    } catch (error) {
      auditLog('ACCESS_CONTROL_VALIDATE_GET_USERS_ERROR', { deviceId, error: messageOf(error) });
      return `no se pudo leer la lista de «${name}»`;
    }
  }

  return async function readLists(doors: readonly AccessControlDevice[], members: readonly MemberRow[]) {
    // Both stay in the order of the doors, and a door ends up in one of them, not in both.
    const [lists, notes]: [TerminalList[], string[]] = [[], []];
    for (const door of doors) {
      const read = await listOrNote(door, members);
      if (typeof read === 'string') notes.push(read);
      else lists.push(read);
    }
    return { lists, notes: notes.join('; ') };
  };
}

/** Null when a door can't tell. */
export async function isFoundBySearch(
  lists: readonly TerminalList[],
  employeeNo: string,
  isMember: (person: IsapiPerson, list: TerminalList) => Promise<boolean>,
): Promise<boolean | null> {
  // The first door that has the member settles it. A door that fails before that ends the search
  // with null, because absence there can't be concluded. Without lists the answer is false.
  for (const list of lists) {
    if (list.hasFailed) return null;
    try {
      const person = await list.client.searchPersonOrThrow(employeeNo);
      // A number alone proves nothing, since a terminal may hold somebody else under it; hence the
      // second question to `isMember`.
      if (person && (await isMember(person, list))) return true;
    } catch {
      // The mark stays on the shared list, so the next member's search gives null at once instead
      // of waiting for this terminal again.
      list.hasFailed = true;
      return null;
    }
  }
  return false;
}
