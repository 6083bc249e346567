/** Requests to sign the gym's documents, and the signatures that come of them. */
import { createHash, randomBytes, randomUUID } from 'node:crypto';
import { formatDayTime } from '@/common/days/date-texts';
import { GYM_DOCUMENT_TYPES } from '@main/powersync/tables/enums';
import type { gymDocuments } from '@main/powersync/tables/gym.tables';
import { memberDocumentSignatures } from '@main/powersync/tables/members.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymZone } from '../core/gym-days';
import type { ObjectStorage } from '../core/object-storage';
import type { RowOf } from '../core/rows';
import { pdfOf, type Stroke } from '../core/simple-pdf';
import type { Store } from '../core/store';

export type GymDocument = RowOf<typeof gymDocuments>;

/**
 * Rows read by findSigningRequest also carry the token's hash and the expiry, which this type
 * leaves out.
 */
export interface SigningRequest {
  id: string;
  gym_id: string;
  member_id: string;
  channel: 'DESK_QR' | 'DESK_SCREEN' | 'LINK' | 'NUBO';
  requested_by: string;
}

export interface Signer {
  signerName: string;
  signerRole: 'MEMBER' | 'GUARDIAN';
  strokes: readonly Stroke[];
}

/**
 * Gives 64 hexadecimal digits. Tokens and PDFs go through the same function, and a changed format
 * would make stored token hashes unfindable.
 */
export const sha256Of = (content: Buffer | string) => createHash('sha256').update(content).digest('hex');

export function createSigningRequestsTable(store: Store): void {
  // Rows are found by the token's hash, hence the primary key. addSigningRequest inserts by
  // position, so a change to the column order must be made there too.
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _signing_requests (
    token_hash TEXT PRIMARY KEY, id TEXT NOT NULL, gym_id TEXT NOT NULL, member_id TEXT NOT NULL, channel TEXT NOT NULL,
    requested_by TEXT NOT NULL, expires_at INTEGER NOT NULL
  ) WITHOUT ROWID`);
}

/** Returns the token that opens the request. Only its hash is stored. */
export function addSigningRequest(store: Store, request: Omit<SigningRequest, 'id'>, expiresAt: number): string {
  // 24 random bytes become 32 characters that fit in a URL unescaped. The caller must keep the
  // returned token, as it can't be recovered from the hash.
  const token = randomBytes(24).toString('base64url');
  const { gym_id, member_id, channel, requested_by } = request;
  // The id is drawn apart from the token, so it can appear in signatures and file keys without
  // revealing what opens the request.
  const values = [sha256Of(token), randomUUID(), gym_id, member_id, channel, requested_by, expiresAt];
  store.run('INSERT INTO _signing_requests VALUES (?, ?, ?, ?, ?, ?, ?)', ...values);
  return token;
}

/** Undefined also once it has expired, or its member is deleted. */
export const findSigningRequest = (store: Store, token: string, now: number) =>
  store.get<SigningRequest>(
    `SELECT r.* FROM _signing_requests r JOIN members m ON m.id = r.member_id
     WHERE token_hash = ? AND expires_at > ? AND m.deleted_at IS NULL`,
    sha256Of(token),
    now,
  );

/**
 * One signature under the request is enough, even if other documents are still unsigned. A
 * signature deleted since then counts too, unlike in unsignedDocuments.
 */
export const wasSigned = (store: Store, { id, member_id }: SigningRequest): boolean =>
  Boolean(
    store.get('SELECT 1 FROM member_document_signatures WHERE member_id = ? AND signing_request_id = ?', member_id, id),
  );

/**
 * The sort is stable, so documents of the same type stay in the rowid order of the query. A type
 * outside the list gets -1 and comes first.
 */
const placeOf = ({ document_type }: GymDocument) => GYM_DOCUMENT_TYPES.findIndex((type) => type === document_type);

/** In the order in which the desk lists them. */
export const unsignedDocuments = (store: Store, gymId: string, memberId: string) =>
  store
    .all<GymDocument>(
      `SELECT * FROM "GYM_DOCUMENTS" d
     WHERE gym_id = ? AND is_active = 1 AND deleted_at IS NULL AND mime_type = 'application/pdf' AND NOT EXISTS
       (SELECT 1 FROM member_document_signatures WHERE member_id = ? AND gym_document_id = d.id AND deleted_at IS NULL)
     ORDER BY rowid`,
      gymId,
      memberId,
    )
    .sort((a, b) => placeOf(a) - placeOf(b));

/** Stores the signature and its PDF: a page that names the signed file by its hash and carries the drawing. */
export function signDocument(
  keeper: Bookkeeper,
  objects: ObjectStorage,
  request: SigningRequest,
  document: GymDocument,
  { signerName, signerRole, strokes }: Signer,
): void {
  // Taken once, so that the date printed in the PDF and the one in the row are the same moment.
  const signed_at = keeper.clock.iso();
  const lines = [
    `Documento: ${document.file_name}`,
    'SHA-256 del documento:',
    document.file_hash ?? '',
    `Firmó: ${signerName}${signerRole === 'GUARDIAN' ? ' (madre, padre o tutor)' : ''}`,
    `Fecha: ${formatDayTime(signed_at, gymZone(keeper))}`,
  ];
  const pdf = pdfOf('Constancia de firma', lines, strokes);
  // Request and document together name the file, so one request can cover several documents
  // without their PDFs colliding.
  const key = `signed-documents/${request.id}/${document.id}.pdf`;
  // Stored before the row: if this throws, no signature is recorded that points to an absent PDF.
  objects.put(request.gym_id, key, 'application/pdf', pdf);
  // Gym, member, channel and requester come from the request, not from the session. The two hashes
  // tie the row to the file that was signed and to the exact bytes of the PDF; a document without
  // a hash is stored with an empty one.
  keeper.store.insert(memberDocumentSignatures, {
    gym_id: request.gym_id,
    member_id: request.member_id,
    gym_document_id: document.id,
    document_type: document.document_type,
    document_file_hash: document.file_hash ?? '',
    signer_name: signerName,
    signer_role: signerRole,
    channel: request.channel,
    signing_request_id: request.id,
    signed_at,
    signed_pdf_r2_key: key,
    signed_pdf_hash: sha256Of(pdf),
    requested_by: request.requested_by,
  });
}
