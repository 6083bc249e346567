/*
 * Renders the attachments card in a browser with one stored invoice, and checks what the user sees
 * when files are added, removed or can't be read. The server is a replaced `fetch` that hands out
 * scripted answers in order, so each test depends on how many requests the card makes and in which
 * sequence. An upload takes three: signing, storing and recording. The replica's rows, the rights
 * and unreadable tables are set through the options of the render helper.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { deferred } from '@/common/testing/deferred';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { ExpenseAttachmentsCard } from './expense-attachments-card';

/**
 * The answer to the signing request. `publicUrl` and `r2Key` must turn up unchanged in the request
 * that records the file.
 */
const SIGNED = { uploadUrl: 'https://storage.test/put', publicUrl: 'https://storage.test/k', r2Key: 'k' };
/**
 * A row as the replica's table has it, with the column names in snake case.
 */
const INVOICE = { id: 'a1', expense_id: 'e1', file_name: 'factura.pdf', file_type: 'application/pdf', file_url: 'u' };

/**
 * The options are spread last, so a test that passes its own `rows` replaces the invoice instead
 * of adding to it.
 */
const show = (options: ScreenOptions = {}) =>
  renderScreen(<ExpenseAttachmentsCard expenseId="e1" />, { rows: { expenseAttachments: [INVOICE] }, ...options });

/** Answers the requests in order; null is a lost connection. */
function serverAnswers(...answers: (Response | null)[]) {
  return vi.spyOn(window, 'fetch').mockImplementation(async () => {
    // When the answers run out, `shift` gives undefined, which counts as a lost connection too. A
    // request that a test didn't plan for therefore fails.
    const answer = answers.shift();
    if (!answer) throw new TypeError('Failed to fetch');
    return answer;
  });
}

/**
 * The content is three bytes, which gives the size 3 and a SHA-256 that begins with ba7816bf.
 */
const choosePhoto = () =>
  userEvent.upload(document.querySelector('input[type=file]')!, new File(['abc'], 'ticket.png', { type: 'image/png' }));

test('a file is stored, and then recorded with its size and hash', async () => {
  const fetched = serverAnswers(Response.json(SIGNED), new Response(), Response.json({ expenseId: 'e1' }));
  await show();
  await choosePhoto();
  await expect.element(page.getByText('Archivo "ticket.png" subido exitosamente').first()).toBeVisible();
  // The last request is the one that records the file, after signing and storing.
  expect(JSON.parse(fetched.mock.lastCall![1]!.body as string)).toEqual({
    expenseId: 'e1',
    fileName: 'ticket.png',
    fileType: 'image/png',
    fileSize: 3,
    fileUrl: SIGNED.publicUrl,
    r2Key: 'k',
    fileHash: expect.stringMatching(/^ba7816bf/),
  });
});

/**
 * `dispatchEvent` returns false once a listener has called `preventDefault`, which is how a page
 * asks before it closes. Without `cancelable` that call would have no effect and this would always
 * be false.
 */
const asksBeforeClosing = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

test('until a file is stored, the window asks before it closes', async () => {
  // Holds the signing request open, so the upload stays in progress until the test resolves it.
  const { promise: answer, resolve } = deferred<Response>();
  vi.spyOn(window, 'fetch').mockReturnValue(answer);
  await show();
  await choosePhoto();
  await expect.element(page.getByText('Subiendo archivo...')).toBeVisible();
  expect(asksBeforeClosing()).toBe(true);
  // A status below 500 is a refusal, so the server's own message is shown and not the one about
  // the connection.
  resolve(Response.json({ message: 'El gasto ya se concilió.' }, { status: 409 }));
  await expect.element(page.getByText('El gasto ya se concilió.').first()).toBeVisible();
  expect(asksBeforeClosing()).toBe(false);
});

// Null stands for the request that gets lost. Only when recording fails may the file already be on
// record, so only that text says so.
test.each([
  ['signing', () => [null], 'No se pudo subir el archivo. Revisa tu conexión.'],
  ['storing', () => [Response.json(SIGNED), null], 'No se pudo subir el archivo. Revisa tu conexión.'],
  ['recording', () => [Response.json(SIGNED), new Response(), null], 'puede que el archivo sí se haya guardado'],
])('a connection lost while %s says whether the file may be there', async (_step, answers, text) => {
  serverAnswers(...answers());
  await show();
  await choosePhoto();
  await expect.element(page.getByText(text).first()).toBeVisible();
});

test('a refused removal keeps the question open, and the next attempt closes it', async () => {
  // The first confirmation is refused and the second succeeds, both from the same open dialog.
  serverAnswers(Response.json({ message: 'El gasto ya se concilió.' }, { status: 409 }), Response.json({}));
  await show();
  await page.getByRole('button', { name: 'Eliminar factura.pdf' }).click();
  const question = page.getByRole('alertdialog', { name: 'Confirmar Eliminación' });
  await question.getByRole('button', { name: 'Eliminar' }).click();
  await expect.element(page.getByText('El gasto ya se concilió.').first()).toBeInTheDocument();
  await question.getByRole('button', { name: 'Eliminar' }).click();
  await expect.element(page.getByText('Archivo "factura.pdf" eliminado').first()).toBeInTheDocument();
  await expect.element(question).not.toBeInTheDocument();
});

test('a removal that is confirmed twice is reported once', async () => {
  // There is a single answer, so a second removal request would fail as a lost connection.
  serverAnswers(Response.json({}));
  await show();
  await page.getByRole('button', { name: 'Eliminar factura.pdf' }).click();
  const question = page.getByRole('alertdialog');
  // The element is fetched first so that both clicks run with no await between them, before the
  // dialog has a chance to close.
  const confirm = (await question.getByRole('button', { name: 'Eliminar' }).findElement()) as HTMLElement;
  confirm.click();
  confirm.click();
  await expect.element(question).not.toBeInTheDocument();
  expect(page.getByText('Archivo "factura.pdf" eliminado').elements()).toHaveLength(1);
});

test('without the rights the files can only be looked at', async () => {
  // The rights to attach and to remove are left out; the one for the detail stays.
  await show({ grants: { finance: 'on', 'finance.expenses': 'on', 'finance.expenses.detail': 'on' } });
  // Waiting for the file to appear comes first, as the missing buttons would prove nothing while
  // the list is still loading.
  await expect.element(page.getByRole('button', { name: 'Ver factura.pdf' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: /Eliminar|Arrastra/ })).not.toBeInTheDocument();
});

test('a failed read shows neither a count nor the empty list', async () => {
  await show({ unreadable: ['expenseAttachments'] });
  await expect.element(page.getByText('No se pudieron leer los archivos adjuntos')).toBeVisible();
  // Either text would claim that the expense has no files, when in fact nobody knows.
  await expect.element(page.getByText(/0 archivos|No hay archivos/)).not.toBeInTheDocument();
});
