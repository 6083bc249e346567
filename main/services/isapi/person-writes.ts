/** Adds, rewrites and deletes the persons of one terminal. Each operation gives the terminal's answer body. */
import { answerOf } from './http-exchange';
import { detalleDelTerminal } from './isapi-errors';
import { validatePersonPayload, type IsapiPerson } from './isapi-person';
import type { IsapiTransport, StillWanted } from './isapi-transport';
import type { PersonSearches } from './person-searches';

const pathOf = (operation: string) => `/ISAPI/AccessControl/UserInfo/${operation}?format=json`;

export function personWrites(transport: IsapiTransport, searches: Pick<PersonSearches, 'searchPersonOrThrow'>) {
  const { deviceId, auditLog, request, reported, mapError } = transport;

  /** An attempt whose answer was lost may have stored the person, and then the repeated one finds the number taken. */
  async function record(person: IsapiPerson): Promise<unknown> {
    let wasRepeated = false;
    try {
      return await request('POST', pathOf('Record'), {
        body: { UserInfo: person },
        onRetry: () => (wasRepeated = true),
      });
    } catch (failure) {
      if (!wasRepeated || mapError(failure).code !== 'PERSON_ALREADY_EXISTS') throw failure;
      // A failed lookup must not pass for somebody else: the caller would add the person again under another number.
      const held = await searches.searchPersonOrThrow(person.employeeNo);
      if (held?.name?.trim() !== person.name.trim()) throw failure;
      return { UserInfo: held };
    }
  }

  return {
    async addPerson(person: IsapiPerson): Promise<unknown> {
      validatePersonPayload(person);
      const { employeeNo, name } = person;
      const body = { UserInfo: person };
      auditLog('ISAPI_ADD_PERSON_START', { employeeNo, name, deviceId, payloadWithWrapper: body });
      try {
        const response = await record(person);
        auditLog('ISAPI_ADD_PERSON_SUCCESS', { employeeNo, response });
        return response;
      } catch (failure) {
        const answer = answerOf(failure);
        throw reported(failure, 'ISAPI_ADD_PERSON_ERROR', {
          employeeNo,
          rejectedPayloadWithWrapper: body,
          deviceResponse: answer?.body,
          httpStatus: answer?.status,
        });
      }
    },

    /** The terminal replaces the whole person, so `changes` must hold every mandatory field. */
    async updatePerson(employeeNo: string, changes: Partial<IsapiPerson>): Promise<unknown> {
      auditLog('ISAPI_UPDATE_PERSON_START', { employeeNo, updates: changes, deviceId });
      const person = { employeeNo, ...changes };
      try {
        const response = await request('PUT', pathOf('Modify'), { body: { UserInfo: person } });
        auditLog('ISAPI_UPDATE_PERSON_SUCCESS', { employeeNo, response });
        return response;
      } catch (failure) {
        throw reported(failure, 'ISAPI_UPDATE_PERSON_ERROR', {
          employeeNo,
          respuestaDelTerminal: detalleDelTerminal(failure),
          payloadEnviado: person,
        });
      }
    },

    /** Also destroys the person's fingerprints. */
    async deletePerson(employeeNo: string, stillWanted?: StillWanted): Promise<unknown> {
      try {
        if (!employeeNo?.trim()) {
          const error = 'DELETE operation requires valid employeeNo (cannot be empty or null)';
          auditLog('ISAPI_DELETE_PERSON_VALIDATION_ERROR', { error, deviceId, employeeNo });
          throw new Error(error);
        }
        auditLog('ISAPI_DELETE_PERSON_START', { employeeNo, deviceId });
        const body = { UserInfoDelCond: { EmployeeNoList: [{ employeeNo }] } };
        const response = await request('PUT', pathOf('Delete'), { body, stillWanted });
        auditLog('ISAPI_DELETE_PERSON_SUCCESS', { employeeNo, deletedSpecificUser: employeeNo, deviceId, response });
        return response;
      } catch (failure) {
        throw reported(failure, 'ISAPI_DELETE_PERSON_ERROR', { employeeNo });
      }
    },
  };
}
