/** Adds or rewrites a member's person on one terminal, and gets past a full one. */
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import type { IsapiClient, IsapiPerson } from '../isapi/isapi-client';
import { hasErrorCode } from '../isapi/isapi-errors';
import type { BranchTerminals } from './branch-terminals';
import { createEmployeeNumbers } from './employee-numbers';
import type { KnownNames } from './known-names';
import type { MemberRow } from './member-rows';
import { terminalNameOf } from './person-names';
import type { FreedSpace, TerminalCapacityService } from './terminal-capacity';
import type { TerminalValidWindow } from './validity-window';

/** What is to be written, and where. */
export interface PersonWrite {
  member: MemberRow;
  /**
   * What the terminal will hold from now on, which needn't follow the member's row: for a new name
   * alone, the caller passes the window it has just read from the terminal.
   */
  window: TerminalValidWindow;
  terminal: AccessControlDevice;
  /**
   * Must be the client of `terminal`: the person is written through this one, while room is made
   * and names are remembered by the id of the other.
   */
  client: IsapiClient;
}

const REJECTED_UPDATE_DETAIL =
  'La persona SÍ está en el terminal con este mismo número: lo que el aparato rechazó es el contenido de la actualización, no la identidad. La vigencia NO quedó escrita.';

/** Always whole: an update replaces the person's record. */
const personRecord = ({ member, window }: PersonWrite, employeeNo: string, existing?: IsapiPerson | null) => ({
  employeeNo,
  name: terminalNameOf(member.name, member.lastName) || (existing?.name ?? ''),
  userType: existing?.userType || 'normal',
  Valid: window,
  doorRight: '1',
  RightPlan: [{ doorNo: 1, planTemplateNo: '1' }],
});

/**
 * The two dates are those of the window being written, not those in the member's row, so the log
 * shows what the terminal was sent.
 */
const auditedFacts = ({ member, window }: PersonWrite) => ({
  memberId: member.id,
  memberNumber: member.memberNumber,
  userName: member.name,
  userLastName: member.lastName,
  membershipStartDate: window.beginTime,
  membershipExpirationDate: window.endTime,
});

/**
 * For a second number that was refused as well, when the caller stops trying. The terminal's own
 * error stays reachable as the cause.
 */
export const numberTakenError = (terminal: AccessControlDevice, employeeNo: string, cause: unknown) =>
  new Error(
    `PERSON_ALREADY_EXISTS: El terminal "${terminal.name}" ya tiene a alguien con el número ${employeeNo}, el de este socio. Revisa en el terminal quién es antes de volver a sincronizar.`,
    { cause },
  );

/**
 * Without a result from the eviction, the text names neither occupancy nor days. With 500 persons
 * of 500 and 30 days it says "(500 de 500 personas)" and "30 días"; a maximum that is missing or 0
 * leaves the occupancy out.
 */
function deviceFullError(terminal: AccessControlDevice, freed: FreedSpace | null): Error {
  const { currentPersons, maxPersons } = freed?.capacidad ?? {};
  const occupancy = maxPersons ? ` (${currentPersons} de ${maxPersons} personas)` : '';
  const days = freed ? `${freed.diasDeRetencion} días` : 'los días configurados';
  return new Error(
    `DEVICE_FULL: El terminal "${terminal.name}" está lleno${occupancy} y no hay socios vencidos hace más de ${days} que se puedan sacar para hacerle sitio.`,
  );
}

interface Collaborators {
  terminals: BranchTerminals;
  knownNames: Pick<KnownNames, 'remember'>;
  capacity: Pick<TerminalCapacityService, 'liberarEspacioEnTerminal'>;
}

export function createPersonWriter(context: AccessContext, { terminals, knownNames, capacity }: Collaborators) {
  const { auditLog } = context;
  const generateNumericEmployeeNo = createEmployeeNumbers(context);

  // Returns only if somebody was taken off the terminal, so the caller may try again. The member
  // being written is excluded, or their own entry could be the one to go.
  async function makeRoom({ member, terminal }: PersonWrite): Promise<void> {
    const freed = await capacity
      .liberarEspacioEnTerminal(terminal.id, { necesarias: 1, excluir: [member.id] })
      .catch((error: unknown) => {
        const details = { memberId: member.id, deviceId: terminal.id, error: messageOf(error) };
        auditLog('ACCESS_CONTROL_FREE_SPACE_ERROR', details);
        // A failed eviction ends like one that found nobody: the caller gets the error of a full
        // terminal, and the reason is only in the log.
        return null;
      });
    if (!freed?.desalojados) throw deviceFullError(terminal, freed);
  }

  // `existing` must be the person just read under this number: their user type is kept, and their
  // name too if the member has none.
  async function updatePersonInDevice(write: PersonWrite, employeeNo: string, existing: IsapiPerson) {
    const person = personRecord(write, employeeNo, existing);
    auditLog('ACCESS_CONTROL_UPDATE_PERSON_PAYLOAD', {
      ...auditedFacts(write),
      deviceEmployeeNo: employeeNo,
      originalDeviceEmployeeNo: write.member.deviceEmployeeNo,
      existingUserType: existing.userType,
      updateDataToSend: person,
    });
    try {
      await write.client.updatePerson(employeeNo, person);
      // Only after the terminal took the record. `isMember` later recognises the person by this
      // name, even once the member's has been corrected.
      await rememberName(write, employeeNo, person);
    } catch (error) {
      // Only adds an explanation to the log. The error goes on to the caller like any other.
      if (hasErrorCode(error, 'INVALID_REQUEST')) {
        const details = { memberId: write.member.id, deviceId: write.terminal.id, attemptedEmployeeNo: employeeNo };
        auditLog('ACCESS_CONTROL_UPDATE_REJECTED_BY_DEVICE', { ...details, detalle: REJECTED_UPDATE_DETAIL });
      }
      throw error;
    }
  }

  // Takes the name from the record as sent, without accents and cut to length, not from the
  // member's row.
  const rememberName = ({ member, terminal }: PersonWrite, employeeNo: string, { name }: { name: string }) =>
    knownNames.remember(terminal.id, [{ employeeNo, memberId: member.id, name }]);

  return {
    updatePersonInDevice,

    /** One that is free on every door of the branch, after a number that turned out to be taken. */
    freeNumber: async ({ client, terminal }: PersonWrite, after?: string): Promise<string> =>
      generateNumericEmployeeNo(client, after, await terminals.terminalesHermanos(terminal)),

    // A number that is already taken is not handled here: the error reaches the caller, which
    // looks at who has it and may choose another.
    async addPersonToDevice(write: PersonWrite, employeeNo: string): Promise<void> {
      const person = personRecord(write, employeeNo);
      const details = { ...auditedFacts(write), generatedNumericEmployeeNo: employeeNo, personDataToSend: person };
      auditLog('ACCESS_CONTROL_ADD_PERSON_PAYLOAD', details);
      try {
        await write.client.addPerson(person);
      } catch (error) {
        if (!hasErrorCode(error, 'DEVICE_FULL')) throw error;
        await makeRoom(write);
        // Outside the `try`, so there is one more attempt and no loop: if this fails too, even for
        // lack of room, the caller gets the error.
        await write.client.addPerson(person);
      }
      await rememberName(write, employeeNo, person);
    },
  };
}

export type PersonWriter = ReturnType<typeof createPersonWriter>;
