/** Adds or rewrites a member's person on one terminal, and gets past a taken number and a full terminal. */
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import type { IsapiClient, IsapiPerson } from '../isapi/isapi-client';
import { hasErrorCode } from '../isapi/isapi-errors';
import { employeeNoText } from '../isapi/isapi-person';
import type { BranchTerminals } from './branch-terminals';
import { createEmployeeNumbers } from './employee-numbers';
import type { MemberRow } from './member-rows';
import { terminalNameOf } from './person-names';
import type { FreedSpace, TerminalCapacityService } from './terminal-capacity';
import type { TerminalValidWindow } from './validity-window';

/** What is to be written, and where. */
export interface PersonWrite {
  member: MemberRow;
  window: TerminalValidWindow;
  terminal: AccessControlDevice;
  client: IsapiClient;
}

/** Always whole: an update replaces the person's record. */
const personRecord = ({ member, window }: PersonWrite, employeeNo: string, userType?: string) => ({
  employeeNo,
  name: terminalNameOf(member.name, member.lastName),
  userType: userType || 'normal',
  Valid: window,
  doorRight: '1',
  RightPlan: [{ doorNo: 1, planTemplateNo: '1' }],
});

const auditedFacts = ({ member, window }: PersonWrite) => ({
  memberId: member.id,
  memberNumber: member.memberNumber,
  userName: member.name,
  userLastName: member.lastName,
  membershipStartDate: window.beginTime,
  membershipExpirationDate: window.endTime,
});

export const ownNumberTakenError = (terminal: AccessControlDevice, employeeNo: string, cause?: unknown) =>
  new Error(
    `PERSON_ALREADY_EXISTS: El terminal "${terminal.name}" ya tiene a alguien con el número ${employeeNo}, el de este socio. Revisa en el terminal quién es antes de volver a sincronizar.`,
    { cause },
  );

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
  capacity: Pick<TerminalCapacityService, 'liberarEspacioEnTerminal'>;
}

export function createPersonWriter(context: AccessContext, { terminals, capacity }: Collaborators) {
  const { auditLog } = context;
  const generateNumericEmployeeNo = createEmployeeNumbers(context);

  async function makeRoom({ member, terminal }: PersonWrite): Promise<void> {
    const freed = await capacity
      .liberarEspacioEnTerminal(terminal.id, { necesarias: 1, excluir: [member.id] })
      .catch((error: unknown) => {
        const details = { memberId: member.id, deviceId: terminal.id, error: messageOf(error) };
        auditLog('ACCESS_CONTROL_FREE_SPACE_ERROR', details);
        return null;
      });
    if (!freed?.desalojados) throw deviceFullError(terminal, freed);
  }

  async function updatePersonInDevice(write: PersonWrite, employeeNo: string, existing: IsapiPerson | null) {
    const person = personRecord(write, employeeNo, existing?.userType);
    auditLog('ACCESS_CONTROL_UPDATE_PERSON_PAYLOAD', {
      ...auditedFacts(write),
      deviceEmployeeNo: employeeNo,
      originalDeviceEmployeeNo: write.member.deviceEmployeeNo,
      existingUserType: existing?.userType,
      updateDataToSend: person,
    });
    await write.client.updatePerson(employeeNo, person);
  }

  return {
    updatePersonInDevice,

    /**
     * Answers the number written. A member's own number is never swapped: the other doors know them by it. `findByName`
     * is asked when a new number turns out to be taken: another desk may have added them since the first search.
     */
    async addPersonToDevice(
      write: PersonWrite,
      preferredNumber: string | undefined,
      findByName: (write: PersonWrite) => Promise<IsapiPerson | null>,
    ): Promise<string> {
      const { member, terminal, client } = write;
      const ownNumber = /^\d+$/.test(preferredNumber ?? '') ? preferredNumber : undefined;
      const freeNumber = async (after?: string) =>
        generateNumericEmployeeNo(client, after, await terminals.terminalesHermanos(terminal));
      let employeeNo = ownNumber ?? (await freeNumber());
      let [hasRenumbered, hasMadeRoom] = [false, false];
      for (;;) {
        const person = personRecord(write, employeeNo);
        auditLog('ACCESS_CONTROL_ADD_PERSON_PAYLOAD', {
          ...auditedFacts(write),
          generatedNumericEmployeeNo: employeeNo,
          personDataToSend: person,
        });
        try {
          await client.addPerson(person);
          return employeeNo;
        } catch (error) {
          const isTaken = hasErrorCode(error, 'PERSON_ALREADY_EXISTS');
          if (isTaken && ownNumber) throw ownNumberTakenError(terminal, ownNumber, error);
          if (isTaken && !hasRenumbered) {
            hasRenumbered = true;
            const stored = await findByName(write);
            if (stored) {
              const number = employeeNoText(stored.employeeNo);
              await updatePersonInDevice(write, number, stored);
              return number;
            }
            const ocupado = employeeNo;
            employeeNo = await freeNumber(ocupado);
            auditLog('ACCESS_CONTROL_ADD_EMPLOYEE_NO_TAKEN', { memberId: member.id, ocupado, nuevo: employeeNo });
          } else if (hasErrorCode(error, 'DEVICE_FULL') && !hasMadeRoom) {
            hasMadeRoom = true;
            await makeRoom(write);
          } else throw error;
        }
      }
    },
  };
}

export type PersonWriter = ReturnType<typeof createPersonWriter>;
