/** Persons and their fingerprints. These routes take and give JSON. */
import { need, OK, Refusal } from './answers';
import type { Person, TerminalState } from './terminal-state';

/**
 * Limits a page of results and also the numbers that one request may list.
 */
const PAGE_MAX = 30;
/**
 * Without a zone and of fixed width, so comparing two of these as texts compares their times.
 */
const WALL_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d$/;
/**
 * A person with any field beyond these is refused, and the answer names that field.
 */
const PERSON_FIELDS = new Set(['employeeNo', 'name', 'userType', 'Valid', 'doorRight', 'RightPlan']);

const isText = (value: unknown, max: number): value is string =>
  typeof value === 'string' && value.length > 0 && value.length <= max;

/**
 * Returns the very object it was given, not a copy. The routes store it as it is.
 */
function checkedPerson(person: any): Person {
  need(person && typeof person === 'object', 'UserInfo');
  for (const field of Object.keys(person)) need(PERSON_FIELDS.has(field), field);
  need(isText(person.employeeNo, 32), 'employeeNo');
  need(isText(person.name, 64), 'name');
  need(['normal', 'visitor', 'blackList'].includes(person.userType), 'userType');
  // A missing `Valid` is read as empty and then fails at `enable`. Unknown fields inside it land
  // in `others` and are named together, separated by commas.
  const { enable, beginTime, endTime, ...others } = person.Valid ?? {};
  need(Object.keys(others).length === 0, Object.keys(others).join());
  need(typeof enable === 'boolean', 'enable');
  need(WALL_TIME.test(beginTime), 'beginTime');
  // A window may end in the second it begins, but not earlier.
  need(WALL_TIME.test(endTime) && endTime >= beginTime, 'endTime');
  return person as Person;
}

/**
 * An empty list is refused, not taken as "nobody" or "everybody".
 */
function numbersOf(list: unknown): string[] {
  need(Array.isArray(list) && list.length > 0 && list.length <= PAGE_MAX, 'EmployeeNoList');
  // A null entry gives undefined here, which the check below refuses.
  const numbers = list.map((entry) => entry?.employeeNo as unknown);
  need(
    numbers.every((number) => isText(number, 32)),
    'employeeNo',
  );
  return numbers;
}

const fingerCount = (state: TerminalState, employeeNo: string) =>
  Object.keys(state.fingerprints[employeeNo] ?? {}).length;

const allFingerCount = (state: TerminalState) =>
  Object.keys(state.fingerprints).reduce((sum, employeeNo) => sum + fingerCount(state, employeeNo), 0);

/**
 * Compares whole templates, so only an identical text counts as the same finger.
 */
export const holderOf = (state: TerminalState, template: string): string | undefined =>
  Object.keys(state.fingerprints).find((number) => Object.values(state.fingerprints[number]!).includes(template));

function search(state: TerminalState, condition: any) {
  const { searchID, searchResultPosition: from, maxResults, fuzzySearch } = condition ?? {};
  need(isText(searchID, 64), 'searchID');
  need(Number.isInteger(from) && from >= 0, 'searchResultPosition');
  need(Number.isInteger(maxResults) && maxResults > 0, 'maxResults');
  // `EmployeeNoList` is honoured by every terminal. With `ignoresNumberFilter` the spelling
  // `employeeNoList` is passed over, and the search runs as if no numbers were given.
  const list = condition.EmployeeNoList ?? (state.ignoresNumberFilter ? undefined : condition.employeeNoList);
  const numbers = list === undefined ? null : numbersOf(list);
  // Whole numbers such as "12" come first, in ascending order, and other keys follow as they were
  // added. Without `fuzzySearch` the empty text matches every name.
  const matches = Object.values(state.persons).filter(
    ({ employeeNo, name }) =>
      (numbers?.includes(employeeNo) ?? true) && name.toLowerCase().includes(String(fuzzySearch ?? '').toLowerCase()),
  );
  const page = matches.slice(from, from + Math.min(maxResults, PAGE_MAX));
  // With 45 matches and `maxResults` 50, position 0 gives 30 and `MORE`, position 30 gives 15 and
  // `OK`, and position 45 gives `NO MATCH` although `totalMatches` is still 45.
  const status = page.length === 0 ? 'NO MATCH' : from + page.length < matches.length ? 'MORE' : 'OK';
  const UserInfo = page.map((person) => ({
    ...person,
    numOfFP: fingerCount(state, person.employeeNo),
    numOfFace: state.faces.includes(person.employeeNo) ? 1 : 0,
  }));
  return {
    searchID,
    responseStatusStrg: status,
    numOfMatches: page.length,
    totalMatches: matches.length,
    ...(page.length > 0 && { UserInfo }),
  };
}

/**
 * Malformed fields throw a `Refusal`. An unknown person, a finger held by somebody else and a full
 * memory are normal answers, told apart by `cardReaderRecvStatus`; 1 means stored.
 */
function storeFingerprint(state: TerminalState, settings: any) {
  const { employeeNo, fingerPrintID, fingerType, enableCardReader, fingerData } = settings ?? {};
  need(isText(employeeNo, 32), 'employeeNo');
  need(Number.isInteger(fingerPrintID) && fingerPrintID >= 1 && fingerPrintID <= 10, 'fingerPrintID');
  need(fingerType === 'normalFP', 'fingerType');
  need(Array.isArray(enableCardReader) && enableCardReader.includes(1), 'enableCardReader');
  need(isText(fingerData, 4096) && /^[\d+/A-Za-z]+=*$/.test(fingerData), 'fingerData');
  if (!state.persons[employeeNo]) return { cardReaderRecvStatus: 0 };
  const holder = holderOf(state, fingerData);
  // Only another person's finger is a conflict, and the answer names its holder. The same person
  // may send a template again.
  if (holder !== undefined && holder !== employeeNo) return { cardReaderRecvStatus: 5, errorMsg: holder };
  if (allFingerCount(state) >= state.maxFingerprints) return { cardReaderRecvStatus: 4 };
  // The same `fingerPrintID` replaces the template stored under it.
  (state.fingerprints[employeeNo] ??= {})[fingerPrintID as number] = fingerData;
  return { cardReaderRecvStatus: 1 };
}

/** By method and path under /ISAPI/AccessControl. */
export const personRoutes: Record<string, (state: TerminalState, body: any) => object> = {
  'POST UserInfo/Search': (state, body) => ({ UserInfoSearch: search(state, body.UserInfoSearchCond) }),
  'POST UserInfo/Record'(state, body) {
    const person = checkedPerson(body.UserInfo);
    if (state.persons[person.employeeNo]) throw new Refusal(400, 6, 'employeeNoAlreadyExist');
    // `full` makes the terminal act as if it had no room, however few persons it holds.
    if (state.full || Object.keys(state.persons).length >= state.maxPersons)
      throw new Refusal(400, 4, 'deviceUserFull');
    state.persons[person.employeeNo] = person;
    return OK;
  },
  'PUT UserInfo/Record'() {
    throw new Refusal(400, 4, 'methodNotAllowed');
  },
  'PUT UserInfo/Modify'(state, body) {
    const person = checkedPerson(body.UserInfo);
    if (!state.persons[person.employeeNo]) throw new Refusal(400, 6, 'employeeNoNotExist');
    // Replaces the whole record: a `doorRight` or `RightPlan` left out is gone afterwards.
    // Fingerprints and faces are kept elsewhere and stay.
    state.persons[person.employeeNo] = person;
    return OK;
  },
  'PUT UserInfo/Delete'(state, body) {
    const numbers = numbersOf(body.UserInfoDelCond?.EmployeeNoList);
    // One known number is enough; unknown ones beside it are passed over.
    if (!numbers.some((number) => state.persons[number])) throw new Refusal(404, 6, 'employeeNoNotExist');
    for (const number of numbers) {
      // Fingerprints and faces go with the person. Otherwise `holderOf` would still find the
      // deleted number, and the templates would still count towards the limit.
      delete state.persons[number];
      delete state.fingerprints[number];
    }
    state.faces = state.faces.filter((number) => !numbers.includes(number));
    return OK;
  },
  'GET UserInfo/Count': (state) => ({
    UserInfoCount: { userNumber: state.full ? state.maxPersons : Object.keys(state.persons).length },
  }),
  'GET UserInfo/capabilities': (state) => ({ UserInfo: { maxRecordNum: state.maxPersons } }),
  'GET FingerPrintCfg/capabilities': (state) => ({ FingerPrintCfg: { maxRecordNum: state.maxFingerprints } }),
  'GET FingerPrint/Count': (state) => ({
    FingerPrintCountList: [{ cardReaderNo: 1, numberOfFP: allFingerCount(state) }],
  }),
  'POST FingerPrint/SetUp': (state, body) => ({
    FingerPrintStatus: { StatusList: [{ id: 1, ...storeFingerprint(state, body.FingerPrintCfg) }] },
  }),
};
