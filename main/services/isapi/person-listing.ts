/** Lists every person of a terminal. Callers conclude absence from it, so a partial list is a failure. */
import { IsapiError } from './isapi-errors';
import type { IsapiPerson } from './isapi-person';
import type { IsapiTransport } from './isapi-transport';
import { ISAPI_PAGE_SIZE, searchCondition, searchPage } from './person-searches';

const ISAPI_MAX_PAGES = 120;
const MAX_PAGES_FOR_ANY_TOTAL = 1000;

const pageCap = (declared: number | null) =>
  Math.min(Math.max(ISAPI_MAX_PAGES, Math.ceil((declared ?? 0) / ISAPI_PAGE_SIZE) + 5), MAX_PAGES_FOR_ANY_TOTAL);

const incomplete = (message: string) => new IsapiError('DEVICE_LIST_INCOMPLETE', message);

async function readPages(transport: IsapiTransport) {
  const byNumber = new Map<string, IsapiPerson>();
  let declared: number | null = null;
  let isComplete = false;
  let searchResultPosition = 0;
  for (let pages = 0; !isComplete && pages < pageCap(declared); pages++) {
    const page = await searchPage(transport, searchCondition(transport, 'search-all-', { searchResultPosition }));
    if (!page) throw incomplete('el terminal contestó a la búsqueda sin lista de personas');
    const total = Number(page.totalMatches ?? NaN);
    if (Number.isFinite(total)) declared = total;
    const persons = page.UserInfo ?? [];
    const hasMore = page.responseStatusStrg ? page.responseStatusStrg === 'MORE' : persons.length >= ISAPI_PAGE_SIZE;
    const knownBefore = byNumber.size;
    for (const person of persons) byNumber.set(String(person.employeeNo), person);
    searchResultPosition += persons.length;
    // Firmware that ignores the position repeats one page for ever.
    const isStuck = byNumber.size === knownBefore && (persons.length > 0 || hasMore);
    if (isStuck) break;
    isComplete = !hasMore;
  }
  return { persons: [...byNumber.values()], declared, isComplete };
}

/** A full terminal takes 50 pages, and so over a minute because of the limiter. */
export async function getAllPersons(transport: IsapiTransport): Promise<IsapiPerson[]> {
  const { deviceId, auditLog, reported } = transport;
  auditLog('ISAPI_GET_ALL_PERSONS_START', { deviceId });
  const { persons, declared, isComplete } = await readPages(transport).catch((failure: unknown) => {
    throw reported(failure, 'ISAPI_GET_ALL_PERSONS_ERROR', { deviceId });
  });
  const counts = { deviceId, recibidos: persons.length, declarados: declared };
  if (!isComplete) {
    const motivo = 'el recorrido no terminó con el aparato diciendo que no había más';
    auditLog('ISAPI_GET_ALL_PERSONS_INCOMPLETE', { ...counts, motivo });
    throw incomplete(`el terminal no terminó de entregar la lista (${persons.length} recibidas)`);
  }
  if (declared !== null && persons.length < declared) {
    auditLog('ISAPI_GET_ALL_PERSONS_INCOMPLETE', counts);
    throw incomplete(`el terminal declaró ${declared} personas y entregó ${persons.length}`);
  }
  auditLog('ISAPI_GET_ALL_PERSONS_SUCCESS', { deviceId, totalUsers: persons.length, totalDeclarado: declared });
  return persons;
}
