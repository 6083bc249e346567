/** Signing the gym's documents: what desks ask for, and what the signing page asks for with a request's token. */
import { z } from 'zod';
import { DAY_MS, MINUTE_MS } from '@/common/days/time-zones';
import { memberDocumentSignatures, members } from '@main/powersync/tables/members.tables';
import { isLinked } from '../../books/app-links';
import {
  addSigningRequest,
  findSigningRequest,
  type GymDocument,
  signDocument,
  unsignedDocuments,
  wasSigned,
} from '../../books/signatures';
import { Refusal } from '../../core/errors';
import { readBody } from '../../core/fields';
import { findOwn, requireOwn } from '../../core/resources';
import { type Call, type PublicCall, publicRoute, route } from '../../core/routes';
import { SIGNING_PATH } from '../../pages/signing-page';

/** What is shown at the desk is used at once; a link may be opened days later. */
const LIFE_MS = { DESK_QR: 15 * MINUTE_MS, DESK_SCREEN: 15 * MINUTE_MS, LINK: 7 * DAY_MS };

/**
 * A coordinate is a share of the drawing area from 0 to 1, so a signature does not depend on the
 * size of the screen it was drawn on.
 */
const share = z.number().min(0).max(1);
/**
 * Unknown fields are refused. A stroke needs at least two points, so a mere dot is no signature,
 * and the signer's name is trimmed before its length is checked, so blanks alone do not pass.
 */
const bodies = {
  request: z.strictObject({ memberId: z.string(), channel: z.enum(['DESK_QR', 'DESK_SCREEN', 'LINK']) }),
  notify: z.strictObject({ memberId: z.string() }),
  open: z.strictObject({ token: z.string() }),
  sign: z.strictObject({
    token: z.string(),
    documentIds: z.array(z.string()).min(1),
    signerName: z.string().trim().min(1).max(150),
    signerRole: z.enum(['MEMBER', 'GUARDIAN']),
    strokes: z.array(z.array(z.tuple([share, share])).min(2)).min(1),
  }),
};

/**
 * Picks the fields one by one, so that the storage key and the rest of the row stay out of the
 * answers.
 */
const summaryOf = ({ id, document_type, file_name }: GymDocument) => ({
  id,
  documentType: document_type,
  title: file_name,
});

/**
 * A deleted member is treated like an unknown one. The result is never empty, because having
 * nothing to sign is a refusal with a code that callers can tell apart.
 */
function requireUnsigned(call: Call, memberId: string): GymDocument[] {
  const member = findOwn(call, members, memberId);
  if (!member || member.deleted_at)
    throw new Refusal(404, 'El socio no existe en este gimnasio.', { code: 'MEMBER_NOT_FOUND' });
  const documents = unsignedDocuments(call.store, call.session.gymId, memberId);
  if (documents.length === 0)
    throw new Refusal(409, 'No tiene documentos pendientes de firma.', { code: 'NOTHING_TO_SIGN' });
  return documents;
}

/**
 * Documents are checked first, so no token is created for a member with nothing to sign. The
 * answer lists what is unsigned now; the request itself stores no list, and the documents are
 * looked up again when the page opens.
 */
function createRequest(call: Call) {
  const { memberId, channel } = readBody(call.body, bodies.request);
  const documents = requireUnsigned(call, memberId);
  const expiresAt = call.clock.now() + LIFE_MS[channel];
  const { gymId, userId } = call.session;
  const request = { gym_id: gymId, member_id: memberId, channel, requested_by: userId };
  // The token stands after the `#`. Browsers do not send that part to a server, so it stays out of
  // request logs; the page reads it and posts it in a body.
  return {
    url: `${call.ownAddress}${SIGNING_PATH}#${addSigningRequest(call.store, request, expiresAt)}`,
    expiresAt: new Date(expiresAt).toISOString(),
    expiresInMs: LIFE_MS[channel],
    documents: documents.map(summaryOf),
  };
}

/** There is no member app here to deliver it to. */
function notifyApp(call: Call) {
  const { memberId } = readBody(call.body, bodies.notify);
  // Runs before the check of the link, so an unknown member and an empty list are reported as such
  // even when no app is linked.
  requireUnsigned(call, memberId);
  if (!isLinked(call.store, memberId)) throw new Refusal(409, 'Su app no está vinculada.', { code: 'NOT_LINKED' });
  return { sent: true };
}

/**
 * The signature is looked up within the caller's gym before an address for its PDF is made.
 */
function downloadUrl(call: Call) {
  const { signed_pdf_r2_key: key } = requireOwn(call, memberDocumentSignatures, call.params.id!);
  return { url: call.storageAddress + call.objects.pathFor('GET', call.session.gymId, String(key)) };
}

/**
 * Both public calls go through here, so opening and signing apply the same rules. An unknown token
 * and an expired one get the same 410.
 */
function requireRequest({ store, clock }: PublicCall, token: string) {
  const request = findSigningRequest(store, token, clock.now());
  if (!request) throw new Refusal(410, 'Este enlace ya no es válido. Pide uno nuevo en recepción.');
  // A used link stays in a chat or a browser's history: it must not sign documents that are published later.
  const unsigned = wasSigned(store, request) ? [] : unsignedDocuments(store, request.gym_id, request.member_id);
  return { request, unsigned };
}

function openRequest(call: PublicCall) {
  const { request, unsigned } = requireRequest(call, readBody(call.body, bodies.open).token);
  // Returns before the names are read, so a used link no longer tells whose it was.
  if (unsigned.length === 0) return { documents: [] };
  // In SQL, joining text with NULL gives NULL, so `coalesce` saves the name of someone without a
  // last name, and `trim` removes the space left at the end.
  const names = call.store.get(
    `SELECT trim(u.name || ' ' || coalesce(u.last_name, '')) AS memberName, g.name AS gymName
     FROM members m JOIN "USERS" u ON u.id = m.user_id JOIN "GYMS" g ON g.id = m.gym_id WHERE m.id = ?`,
    request.member_id,
  );
  const documents = unsigned.map((document) => ({
    ...summaryOf(document),
    // On the page's own site, which is the only one that the desk's signing window may load.
    path: call.objects.pathFor('GET', request.gym_id, document.r2_key!),
  }));
  return { ...names, documents };
}

/** Signs only what the page showed. A repeated call finds nothing left to sign. */
function sign(call: PublicCall) {
  const { token, documentIds, ...signer } = readBody(call.body, bodies.sign);
  const { request, unsigned } = requireRequest(call, token);
  // Each document still unsigned must be among those the page showed. If the page showed A and A
  // has since been replaced by B, B is missing from the list and nothing is signed. Extra ids do
  // no harm: with A and B shown and only B open, B alone is signed.
  if (unsigned.some(({ id }) => !documentIds.includes(id)))
    throw new Refusal(409, 'Los documentos cambiaron. Vuelve a abrir el enlace y revísalos antes de firmar.');
  // A public call has no session, so the signature is recorded for the request's gym and in the
  // name of the staff member who created it.
  const keeper = { ...call, session: { gymId: request.gym_id, userId: request.requested_by } };
  for (const document of unsigned) signDocument(keeper, call.objects, request, document, signer);
  return { signed: unsigned.length };
}

/**
 * The desk routes need a right on members, whereas the two public ones rest on the token in their
 * body alone.
 */
export default [
  route('POST /member-documents/signing-requests', 'members:update', createRequest),
  route('POST /member-documents/notify-app', 'members:update', notifyApp),
  route('GET /member-documents/signatures/:id/download-url', 'members:read', downloadUrl),
  publicRoute('POST /member-documents/signing/open', openRequest),
  publicRoute('POST /member-documents/signing/sign', sign),
];
