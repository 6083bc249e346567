/*
 * Runs the import hook against a fake server, from reading a roster to the last answer. openImport
 * installs the answers, renders the hook, waits for its plans and reads a CSV file, so a test
 * starts at the preview step. From there the tests press the hook's own methods inside act and
 * look at two things: the state it returns and the batches that reached the server. The cases
 * cover lost answers, a change of user halfway, edits that overtake one another and duplicates
 * that were taken out.
 */
import { expect, test, vi } from 'vitest';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { useAuthStore } from '@/common/session/session';
import { type FakeRequest, installFakeServer, lostAnswer } from '@/common/testing/fake-server';
import { renderScreenHook } from '@/common/testing/render-screen';
import { adviceOnRemoved } from './import-state';
import { useMemberImport } from './use-member-import';

const OPTIONS = { branchId: 'b1', cuotasAlCorriente: true };
const HEADERS = 'nombre,email,fecha_inscripcion,tipo_membresia,fecha_vencimiento';

/**
 * A person is given as "name,email" and fills the first two columns, so "Ana Ruiz," is somebody
 * without an e-mail. The headers take row 1 of the file, which makes the first person row 2.
 */
const rosterOf = (people: readonly string[]) =>
  new File([[HEADERS, ...people.map((one) => `${one},2020-01-15,Mensual,2020-02-15`)].join('\n')], 'padron.csv');

const strangers = (count: number) => Array.from({ length: count }, (_, at) => `Socio ${at},s${at}@correo.example`);

/** Of so many people, or of these: names and e-mails. */
async function openImport(people: number | readonly string[], answers: Parameters<typeof installFakeServer>[0]) {
  // The test's own answers are spread last, so they can replace the default preview, which returns
  // no classifications.
  const requests = installFakeServer({ 'POST /members/import-batch/preview': () => [], ...answers });
  const { result, act } = await renderScreenHook(useMemberImport, {
    rows: { memberships: [{ id: 'm1', name: 'Mensual', price: 519, duration_days: 30 }] },
  });
  // processFile throws as long as the plans are not loaded, so the file has to wait for them.
  await vi.waitFor(() => expect(result.current.memberships).toHaveLength(1));
  await act(() => result.current.processFile(rosterOf(typeof people === 'number' ? strangers(people) : people)));
  // batches is a function because the requests keep growing: it filters them at the moment of the
  // call. The name is compared whole, which leaves the preview requests out.
  return { result, act, batches: () => requests.filter(({ name }) => name === 'POST /members/import-batch') };
}

test('an import whose second answer was lost goes on, and its repetition sends only the open rows', async () => {
  // The server's memory of the rows it has stored. It outlives a lost answer, and that is what
  // lets the repetition be recognised.
  const imported = new Set<number>();
  let request = 0;
  const { result, act, batches } = await openImport(25, {
    'POST /members/import-batch'({ body }: FakeRequest) {
      const rows = body.rows.map(({ rowNumber }: { rowNumber: number }) => {
        // Looked up before the row is added, or the first sending would already count as known.
        const isKnown = imported.has(rowNumber);
        imported.add(rowNumber);
        return isKnown
          ? { rowNumber, outcome: 'skipped', skipReason: 'already-imported' }
          : { rowNumber, outcome: 'imported' };
      });
      request++;
      // The second request has stored rows 12 to 21 by now, but the hook never hears of it.
      return request === 2 ? lostAnswer() : { rows };
    },
  });
  expect(result.current).toMatchObject({ step: 'preview', avisoSondeo: null, statistics: { importable: 25 } });

  // A second press while the first run is under way.
  await act(() => Promise.all([result.current.startImport(OPTIONS), result.current.startImport(OPTIONS)]));
  // One run of 25 rows makes batches of 10, 10 and 5. Had the second press started a run too,
  // there would be six batches.
  expect(batches().map(({ body }) => body.rows.length)).toEqual([10, 10, 5]);
  const { rows, ...options } = batches()[0]!.body;
  expect(options).toEqual(OPTIONS);
  // The one word before the last becomes the first name, in capitals, and the plan's name has
  // become its id. The file has no payment column, so the method is CASH.
  expect(rows[0]).toEqual({
    rowNumber: 2,
    firstName: 'SOCIO',
    lastName: '0',
    email: 's0@correo.example',
    joinDate: '2020-01-15',
    membershipId: 'm1',
    membershipExpirationDate: '2020-02-15',
    paymentMethod: 'CASH',
    notes: 'Importado desde Excel - Fila 2',
  });
  // Batches one and three were answered, 10 + 5 = 15. The 10 rows of the second stay unconfirmed
  // instead of counting as failed or imported.
  expect(result.current.summary).toMatchObject({ totalRows: 25, importadas: 15, sinConfirmar: 10 });

  await act(() => result.current.reintentarPendientes());
  // A key holds the file's name, a run id of 36 characters and the batch's index. slice(1) drops
  // the whole match and keeps the two groups.
  const keys = batches().map(({ key }) => /^importar:padron:([^:]{36}):(\d)$/.exec(key!)!.slice(1));
  // The repetition is a run of its own: its index starts again at 0 and its id differs, so two ids
  // are found among four batches.
  expect(keys.map(([, index]) => index)).toEqual(['0', '1', '2', '0']);
  expect(new Set(keys.map(([run]) => run)).size).toBe(2);
  expect(batches()[3]!.body.rows.map((row: { rowNumber: number }) => row.rowNumber)).toEqual(
    Array.from({ length: 10 }, (_, at) => at + 12),
  );
  // The server answered "skipped" for the ten repeated rows, yet they count as imported, because
  // the reason was that this import had already stored them.
  expect(result.current).toMatchObject({ step: 'complete', pendientes: [], summary: { importadas: 25, omitidas: 0 } });
});

test('a roster that could not be compared may be imported all the same, but not in "Ver como"', async () => {
  const { result, act, batches } = await openImport(1, { 'POST /members/import-batch/preview': lostAnswer });
  expect(result.current.avisoSondeo).toMatch(/^No se pudo comprobar el archivo/);
  expect(result.current.rows[0]).toMatchObject({ status: 'warning', clasificacion: { estado: 'desconocida' } });

  setPreviewLabel('Caja');
  await act(() => result.current.startImport(OPTIONS));
  // The label is shared by the whole module, so it is taken away before the expectations, which
  // could end the test early.
  setPreviewLabel(null);
  expect(result.current.step).toBe('preview');
  expect(batches()).toEqual([]);
});

test('an import ends with the session of whoever began it', async () => {
  const { result, act, batches } = await openImport(25, {
    'POST /members/import-batch'() {
      // The user changes while the first batch is being answered, so the hook can notice it only
      // before the second.
      useAuthStore.setState(({ user }) => ({ user: user && { ...user, id: 'next' } }));
      return { rows: [] };
    },
  });
  await act(() => result.current.startImport(OPTIONS));
  expect(batches()).toHaveLength(1);
  // Whoever comes back to it can send the rest.
  expect(result.current.pendientes.slice(-15).map(({ detalle }) => detalle)).toEqual(
    Array.from({ length: 15 }, () => expect.stringMatching(/^No se envió, porque se cerró la sesión/)),
  );
});

test('an edited person is compared with the gym again, and only the answer about the last text counts', async () => {
  // Holds the pending answers in the order of their requests, so that the test decides when each
  // one arrives.
  const answers: (() => void)[] = [];
  const { result, act } = await openImport(1, {
    'POST /members/import-batch/preview': ({ body }) => {
      const [{ email, rowNumber }] = body.filas;
      // The probe made while the file is read is answered at once. Only the edited e-mails have to
      // wait.
      if (email === 's0@correo.example') return [];
      return new Promise((resolve) =>
        answers.push(() => resolve([{ rowNumber, estado: email === 'a@b.mx' ? 'socio' : 'nueva' }])),
      );
    },
  });
  const edit = (email: string) => act(() => result.current.updateRow(result.current.rows[0]!.id, { email }));
  await edit('a@b.mx');
  await edit('c@d.mx');
  // Both probes must be on their way before either is answered, or there would be no overtaking to
  // test.
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  await act(async () => answers[0]!());
  expect(result.current.comprobando).toBe(true);
  await act(async () => answers[1]!());
  await vi.waitFor(() => expect(result.current.comprobando).toBe(false));
  expect(result.current.rows[0]).toMatchObject({ email: 'c@d.mx', clasificacion: { estado: 'nueva' } });
});

test.each([
  [['Eva Ruiz,ana@correo.example'], 'deja vacío su correo en el archivo y súbelo'],
  [['Ana Ruiz,'], 'agrégale su correo en el archivo y súbelo'],
  [
    ['Ana Ruiz,', 'Eva Ruiz,ana@correo.example'],
    'pon su propio correo en el archivo, o déjalo vacío si lo comparte, y súbelo',
  ],
])('removed duplicates are remembered until another file is read: %j', async (repeated, advice) => {
  const { result, act } = await openImport(['Ana Ruiz,ana@correo.example', ...repeated], {});
  // Two calls within one act work on the rows of the same render. The removed rows must still be
  // remembered once, not twice.
  await act(() => {
    result.current.removeDuplicates();
    result.current.removeDuplicates();
  });
  const { rows, removedDuplicates } = result.current;
  expect([rows.length, removedDuplicates.length]).toEqual([1, repeated.length]);
  expect(adviceOnRemoved(removedDuplicates)).toContain(advice);
  await act(() => result.current.goBackToUpload());
  expect(result.current.removedDuplicates).toEqual([]);
});
