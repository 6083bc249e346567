import { expect, test } from 'vitest';
import { openTerminal, person } from './testing/one-terminal';

const numbers = (from: number, count: number) => Array.from({ length: count }, (_, index) => String(from + index));

test('adds, rewrites, finds and deletes a person', async () => {
  const { client } = await openTerminal();
  await client.addPerson(person('1001'));
  await client.updatePerson('1001', person('1001', 'Ana Ruiz'));
  expect(await client.searchPersonOrThrow('1001')).toMatchObject({ name: 'Ana Ruiz', numOfFP: 0 });
  await client.deletePerson('1001');
  expect(await client.searchPersonOrThrow('1001')).toBeNull();
  await expect(client.deletePerson('1001')).rejects.toThrow('PERSON_NOT_FOUND:');
});

test('sends nothing for an invalid person or a blank number', async () => {
  const { client, terminal } = await openTerminal();
  await expect(client.addPerson(person('1'.repeat(33)))).rejects.toThrow(/^employeeNo inválido/);
  await expect(client.addPerson(person('1001', ''))).rejects.toThrow(/^Nombre inválido/);
  await expect(client.addPerson({ employeeNo: '1001', name: 'Ana' })).rejects.toThrow(/^Fechas de vigencia/);
  await expect(client.deletePerson('  ')).rejects.toThrow('UNKNOWN_ERROR: DELETE operation requires valid employeeNo');
  expect(terminal.requests).toEqual([]);
});

test.each([
  { loseAnswer: true, holder: null, isAdded: true },
  { loseAnswer: true, holder: 'Luis Mora', isAdded: false },
  { loseAnswer: false, holder: 'Ana Nunez', isAdded: false },
])('a taken number counts as added only after a lost answer and under the same name: %j', async (given) => {
  const { client, terminal } = await openTerminal();
  if (given.holder) terminal.putPerson('1001', given.holder);
  terminal.next({ match: 'Record', loseAnswer: given.loseAnswer });
  const outcome = await client.addPerson(person('1001')).then(
    () => 'added',
    (error: Error) => error.message,
  );
  expect(outcome).toMatch(given.isAdded ? 'added' : 'PERSON_ALREADY_EXISTS:');
});

test('after a lost answer, a lookup that fails is reported as such and not as a taken number', async () => {
  const { client, terminal } = await openTerminal();
  terminal.next({ match: 'Record', loseAnswer: true });
  terminal.next({ match: 'Search', before: () => terminal.set({ on: false }) });
  await expect(client.addPerson(person('1001'))).rejects.toThrow('DEVICE_OFFLINE:');
});

test('neither another person nor silence passes for the answer to a search by number', async () => {
  const { client, terminal, answer } = await openTerminal({ ignoresNumberFilter: true });
  terminal.putPerson('1', 'Admin');
  expect(await client.searchPersonOrThrow('1005')).toBeNull();
  expect(await client.findExistingEmployeeNos(['1005'])).toEqual(new Set());
  answer('Search', { UserInfoSearch: { numOfMatches: 1, UserInfo: [person('1005 ')] } });
  expect(await client.searchPersonOrThrow('1005')).not.toBeNull();
  terminal.set({ on: false });
  await expect(client.searchPersonOrThrow('1')).rejects.toThrow('DEVICE_OFFLINE:');
  expect(await client.searchPerson('1')).toBeNull();
});

test('searches by name across pages and by the first 30 numbers', async () => {
  const { client, terminal } = await openTerminal();
  for (const number of numbers(1001, 40)) terminal.putPerson(number, 'Jose Nunez Mora');
  terminal.putPerson('1041', 'JOSE NUNEZ');
  expect(await client.searchPersonsByName(' José Núñez')).toMatchObject([{ employeeNo: '1041' }]);
  expect(await client.searchPersonsByName('José')).toEqual([]);
  expect(await client.findExistingEmployeeNos(numbers(973, 40))).toEqual(new Set(['1001', '1002']));
});

test('lists a full terminal whole, waiting for the limiter', async () => {
  const { client, terminal, clock } = await openTerminal();
  for (const number of numbers(1001, 1500)) terminal.putPerson(number, 'Socio');
  expect((await client.getAllPersons()).map(({ employeeNo }) => employeeNo)).toEqual(numbers(1001, 1500));
  expect(clock.slept).toEqual([60_000]);
});

const page = (from: number, count: number, responseStatusStrg?: string, totalMatches?: number) => ({
  UserInfoSearch: { responseStatusStrg, totalMatches, UserInfo: numbers(from, count).map((number) => person(number)) },
});
const unfinished = (count: number) => `el terminal no terminó de entregar la lista (${count} recibidas)`;

test.each<[string, object[], number | string]>([
  ['an empty terminal', [page(1, 0, 'NO MATCH', 0)], 0],
  ['pages without a status', [page(1, 30), page(31, 29)], 59],
  ['a last page that is exactly full', [page(1, 30), page(31, 0)], 30],
  [
    'fewer than declared',
    [page(1, 30, 'MORE', 45), page(31, 12, 'OK')],
    'el terminal declaró 45 personas y entregó 42',
  ],
  ['a repeated page', [page(1, 30, 'MORE'), page(1, 30, 'OK')], unfinished(30)],
  ['an empty page with more to come', [page(1, 30, 'MORE'), page(31, 0, 'MORE')], unfinished(30)],
  ['pages without end', numbers(1, 121).map((number) => page(Number(number), 1, 'MORE')), unfinished(120)],
  [
    'a total that raises the cap',
    numbers(1, 127).map((number) => page(Number(number), 1, 'MORE', 3630)),
    unfinished(126),
  ],
  ['an answer without a list', [{}], 'el terminal contestó a la búsqueda sin lista de personas'],
])('a listing is complete or fails: %s', async (_name, pages, expected) => {
  const { client, answer } = await openTerminal();
  answer('Search', ...pages);
  const outcome = await client.getAllPersons().then(
    ({ length }) => length,
    (error: Error) => error.message,
  );
  expect(outcome).toBe(typeof expected === 'number' ? expected : `DEVICE_LIST_INCOMPLETE: ${expected}`);
});
