/*
 * Plays both sides of a signature against a running service: the cashier asks for a request, and
 * `pageAt` takes the token from its address and opens or signs as the page would. The tests share
 * one gym, so `publishContract` first switches off all documents published before, and each test
 * registers a new member. Results are checked in the answers, in the stored signatures and once in
 * the PDF itself.
 */
import { afterEach, expect, test } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { gymDocuments } from '@main/powersync/tables/gym.tables';
import { acceptInvitation, inviteToApp } from '../../books/app-links';
import { Clock } from '../../core/clock';
import { memberBody } from '../../testing/request-bodies';
import { callOpen } from '../../testing/rest-client';
import { startTestGym } from '../../testing/test-gym';

const { service, store, as } = await startTestGym();
const cashier = as('cashier');
const gym_id = store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;

// The service is shared, so a clock left running ahead would let requests expire in the tests that
// follow.
afterEach(() => service.set({ clockOffsetMs: 0 }));

/**
 * All earlier documents are switched off first, so the new contract is the only active one. Called
 * a second time within a test, it acts as the replacement of the first.
 */
function publishContract(mime_type = 'application/pdf') {
  store.run('UPDATE "GYM_DOCUMENTS" SET is_active = 0');
  const file = { file_name: 'Contrato.pdf', r2_key: 'gym-document/c', public_url: '', file_hash: 'abc' };
  return store.insert(gymDocuments, { gym_id, document_type: 'CONTRACT', mime_type, ...file });
}

async function register() {
  const member = memberBody('Iker', 'Luna');
  await cashier.call('POST /members', member);
  return member.id;
}

const request = (memberId: string, channel = 'DESK_QR') =>
  cashier.call('POST /member-documents/signing-requests', { memberId, channel }, '');

/**
 * Two points are the fewest that a stroke may have; these run from one corner of the drawing area
 * to the other.
 */
const STROKE = [
  [0, 0],
  [1, 1],
];

/** What the signing page does with the address of a request. */
function pageAt(url: string) {
  // `hash` includes the `#` itself, which has to go before the token is posted.
  const token = new URL(url).hash.slice(1);
  const signer = { signerName: 'Íker (Ĩ) Luna', signerRole: 'MEMBER', strokes: [STROKE] };
  return {
    open: () => callOpen(service, 'POST /member-documents/signing/open', { token }),
    // `changes` comes last, so a test can replace one field, such as the strokes, and keep the
    // rest of the body valid.
    sign: (documentId: string, changes = {}) =>
      callOpen(service, 'POST /member-documents/signing/sign', {
        token,
        documentIds: [documentId],
        ...signer,
        ...changes,
      }),
  };
}

const signaturesOf = (memberId: string) =>
  store.all<{ id: string }>('SELECT * FROM member_document_signatures WHERE member_id = ?', memberId);

test('a request is signed once however often the page sends it, and its PDF carries the name and the drawing', async () => {
  const [contract, memberId] = [publishContract(), await register()];
  const { body } = await request(memberId, 'LINK');
  expect(body.documents).toEqual([{ id: contract, documentType: 'CONTRACT', title: 'Contrato.pdf' }]);
  const page = pageAt(body.url);
  expect((await page.open()).body).toMatchObject({ memberName: 'Iker Luna', documents: [{ id: contract }] });
  // A body without strokes is refused before anything is signed, and the link still works for the
  // proper call that follows.
  expect((await page.sign(contract, { strokes: [] })).status).toBe(400);
  await page.sign(contract);
  expect((await page.sign(contract)).body).toEqual({ signed: 0 });

  const signatures = signaturesOf(memberId);
  expect(signatures).toMatchObject([{ gym_document_id: contract, channel: 'LINK', requested_by: cashier.userId }]);
  const { url } = (await cashier.call(`GET /member-documents/signatures/${signatures[0]!.id}/download-url`)).body;
  // Latin-1 maps each byte to one character, so the binary file can be searched as text without
  // loss.
  const pdf = Buffer.from(await (await fetch(url)).arrayBuffer()).toString('latin1');
  // Í exists in Latin-1 and stays, while Ĩ does not and becomes a question mark. The parentheses
  // carry backslashes because bare ones delimit a text in a PDF.
  expect(pdf).toContain('(Firmó: Íker \\(?\\) Luna)');
  // In a PDF, `m` moves to a point, `l` draws a line from there and `S` strokes the path, so this
  // finds the drawing and not just the name.
  expect(pdf).toMatch(/ m [\d. ]+ l S/);
  expect((await request(memberId)).status).toBe(409);
});

test('a used link neither names the member nor signs a later version, and an invented one opens nothing', async () => {
  const [first, memberId] = [publishContract(), await register()];
  const { url } = (await request(memberId, 'LINK')).body;
  // One character more makes a token that was never issued, which is answered like an expired one.
  expect((await pageAt(`${url}x`).sign(first)).status).toBe(410);
  await pageAt(url).sign(first);
  const later = publishContract();
  expect((await pageAt(url).open()).body).toEqual({ documents: [] });
  // The member has not signed the later version, yet the used link signs nothing, and the one
  // signature found below is still that of the first document.
  await pageAt(url).sign(later);
  expect(signaturesOf(memberId)).toMatchObject([{ gym_document_id: first }]);
});

test('a request lists the documents by type, whenever each was published', async () => {
  // The contract has to be published first, since it would switch the regulations off. It still
  // comes second in the list, so the order does not follow the time of publishing.
  const contract = publishContract();
  const file = { file_name: 'Reglamento.pdf', r2_key: 'gym-document/r', public_url: '', mime_type: 'application/pdf' };
  const rules = store.insert(gymDocuments, { gym_id, document_type: 'REGULATIONS', ...file });
  expect((await request(await register())).body.documents).toMatchObject([{ id: rules }, { id: contract }]);
});

test('a document that was replaced while the page was open is not signed unseen', async () => {
  const [shown, memberId] = [publishContract(), await register()];
  const page = pageAt((await request(memberId)).body.url);
  // Replaces the contract after the page has its address. The page then names only the old
  // document, which is why signing is refused and no signature is stored.
  publishContract();
  expect((await page.sign(shown)).status).toBe(409);
  expect(signaturesOf(memberId)).toEqual([]);
});

// The desk request is tried a minute before and a minute after its fifteen minutes, the link after
// six days and after a full seven.
test.each([
  { channel: 'DESK_QR', minutes: 14, status: 200 },
  { channel: 'DESK_QR', minutes: 16, status: 410 },
  { channel: 'LINK', minutes: 6 * 24 * 60, status: 200 },
  { channel: 'LINK', minutes: 7 * 24 * 60, status: 410 },
])('signing a $channel request after $minutes minutes answers $status', async ({ channel, minutes, status }) => {
  const contract = publishContract();
  const page = pageAt((await request(await register(), channel)).body.url);
  // Shifted only after the request exists, since its expiry was worked out from the unshifted
  // clock.
  service.set({ clockOffsetMs: minutes * MINUTE_MS });
  expect((await page.sign(contract)).status).toBe(status);
});

test('the notice to the app tells an unknown member, nothing to sign and a missing link apart', async () => {
  const memberId = await register();
  const notify = async (id: string) => (await cashier.call('POST /member-documents/notify-app', { memberId: id })).body;
  expect([(await request('unknown')).status, (await notify('unknown')).code]).toEqual([404, 'MEMBER_NOT_FOUND']);
  // An image switches off the PDF before it and does not itself count as something to sign, so the
  // member has nothing pending.
  publishContract('image/png');
  expect((await notify(memberId)).code).toBe('NOTHING_TO_SIGN');
  publishContract();
  expect((await notify(memberId)).code).toBe('NOT_LINKED');
  const keeper = { store, clock: new Clock() };
  // The link is made directly in the books, in the order that counts there: an invitation first,
  // then its acceptance. Of the refusals above, the missing link was the last one left.
  inviteToApp(keeper, memberId);
  acceptInvitation(keeper, memberId, 'iker');
  expect(await notify(memberId)).toEqual({ sent: true });
});
