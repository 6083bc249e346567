/** Finds persons on one terminal by number or by name. */
import { stripAccents } from '@/common/text/search';
import { employeeNoText, type IsapiPerson } from './isapi-person';
import { isRefusal, type IsapiTransport } from './isapi-transport';

/** The most persons in a page, and the most numbers in one search. */
export const ISAPI_PAGE_SIZE = 30;
const MAX_NAME_PAGES = 10;
const MAX_NAME_LENGTH = 128;

export interface SearchPage {
  /** "MORE" when another page follows. */
  responseStatusStrg?: string;
  numOfMatches?: number;
  totalMatches?: number | string;
  UserInfo?: IsapiPerson[];
}

export const searchCondition = ({ clock }: IsapiTransport, idPrefix: string, condition: object) => ({
  UserInfoSearchCond: {
    searchID: `${idPrefix}${clock.now()}`,
    searchResultPosition: 0,
    maxResults: ISAPI_PAGE_SIZE,
    ...condition,
  },
});

export async function searchPage({ request }: IsapiTransport, body: object): Promise<SearchPage | undefined> {
  const path = '/ISAPI/AccessControl/UserInfo/Search?format=json';
  return (await request<{ UserInfoSearch?: SearchPage } | null>('POST', path, { body }))?.UserInfoSearch;
}

const comparableName = (name: string | undefined) => stripAccents((name ?? '').toLowerCase().trim());

export function personSearches(transport: IsapiTransport) {
  const { deviceId, auditLog, reported } = transport;

  /** At most 30 numbers. Failures come as the transport raised them. */
  async function searchPersonsByNumber(numbers: readonly string[]): Promise<IsapiPerson[]> {
    const condition = { maxResults: numbers.length, EmployeeNoList: numbers.map((employeeNo) => ({ employeeNo })) };
    const page = await searchPage(transport, searchCondition(transport, 'search-nos-', condition));
    return (page?.UserInfo ?? []).filter(({ employeeNo }) => numbers.includes(employeeNoText(employeeNo)));
  }

  /** Null only when the terminal says that it doesn't hold the number. For callers that act on an absence. */
  async function searchPersonOrThrow(employeeNo: string): Promise<IsapiPerson | null> {
    const report = (failure: unknown): never => {
      throw reported(failure, 'ISAPI_SEARCH_PERSON_ERROR', { employeeNo });
    };
    const searchPayload = searchCondition(transport, 'search-', { maxResults: 1, employeeNoList: [{ employeeNo }] });
    auditLog('ISAPI_SEARCH_PERSON_START', { employeeNo, employeeNoType: typeof employeeNo, deviceId, searchPayload });
    const page = await searchPage(transport, searchPayload).catch(report);
    const numMatches = page?.numOfMatches ?? 0;
    auditLog('ISAPI_SEARCH_PERSON_RESPONSE', { employeeNo, numMatches, rawResponse: page });
    const person = numMatches === 0 ? undefined : page?.UserInfo?.[0];
    if (!person) {
      auditLog('ISAPI_SEARCH_PERSON_NOT_FOUND', { employeeNo });
      return null;
    }
    // Some firmware ignores this filter and answers with the first person that it holds. It minds the other spelling.
    if (employeeNoText(person.employeeNo) !== employeeNoText(employeeNo)) {
      auditLog('ISAPI_SEARCH_PERSON_FALSE_MATCH', {
        searchedFor: employeeNo,
        searchedForType: typeof employeeNo,
        foundEmployeeNo: person.employeeNo,
        foundEmployeeNoType: typeof person.employeeNo,
        foundName: person.name,
        message: 'Search returned different user, asking for the list of numbers',
      });
      return (await searchPersonsByNumber([employeeNoText(employeeNo)]).catch(report))[0] ?? null;
    }
    auditLog('ISAPI_SEARCH_PERSON_SUCCESS', { employeeNo, personInfo: person });
    return person;
  }

  /** The persons whose name contains the text. Failures come as the transport raised them. */
  async function searchPersonsByNameOnDevice(text: string): Promise<IsapiPerson[]> {
    const fuzzySearch = text.trim().slice(0, MAX_NAME_LENGTH);
    if (!fuzzySearch) return [];
    const persons: IsapiPerson[] = [];
    for (let pages = 0; pages < MAX_NAME_PAGES; pages++) {
      const condition = { searchResultPosition: persons.length, fuzzySearch };
      const page = await searchPage(transport, searchCondition(transport, 'search-name-', condition));
      persons.push(...(page?.UserInfo ?? []));
      if (!page?.UserInfo?.length || page.responseStatusStrg !== 'MORE') break;
    }
    return persons;
  }

  return {
    searchPersonOrThrow,
    searchPersonsByNameOnDevice,

    /** A failed search also gives null. */
    searchPerson: (employeeNo: string): Promise<IsapiPerson | null> =>
      searchPersonOrThrow(employeeNo).catch(() => null),

    /**
     * The persons of exactly that name, ignoring case and accents. None where the firmware refuses the search; any other
     * failure is raised, for a busy terminal may hold the person, and the caller would add them a second time.
     */
    async searchPersonsByName(searchedName: string): Promise<IsapiPerson[]> {
      auditLog('ISAPI_SEARCH_PERSON_BY_NAME_START', { searchedName, deviceId });
      try {
        const persons = await searchPersonsByNameOnDevice(stripAccents(searchedName));
        const wanted = comparableName(searchedName);
        const namesakes = persons.filter(({ name }) => comparableName(name) === wanted);
        if (namesakes.length === 0) {
          const totalPersonsSearched = persons.length;
          auditLog('ISAPI_SEARCH_PERSON_BY_NAME_NOT_FOUND', { searchedName, totalPersonsSearched, deviceId });
        }
        for (const { employeeNo: foundEmployeeNo, name: foundName } of namesakes)
          auditLog('ISAPI_SEARCH_PERSON_BY_NAME_FOUND', { searchedName, foundEmployeeNo, foundName, deviceId });
        return namesakes;
      } catch (failure) {
        const error = reported(failure, 'ISAPI_SEARCH_PERSON_BY_NAME_ERROR', { searchedName, deviceId });
        if (isRefusal(failure)) return [];
        throw error;
      }
    },

    /** Which of the first 30 candidates the terminal holds. Failures come as the transport raised them. */
    async findExistingEmployeeNos(candidates: readonly string[]): Promise<Set<string>> {
      const asked = candidates.slice(0, ISAPI_PAGE_SIZE);
      if (asked.length === 0) return new Set();
      return new Set((await searchPersonsByNumber(asked)).map(({ employeeNo }) => employeeNoText(employeeNo)));
    },
  };
}

export type PersonSearches = ReturnType<typeof personSearches>;
