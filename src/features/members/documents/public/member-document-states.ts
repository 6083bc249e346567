/** Which of the gym's documents a member signs, and which they have signed. */
import { combineReads } from '@/common/async/read';
import { compareInstants } from '@/common/days/timestamps';
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import { GYM_DOCUMENT_TYPES, type GymDocumentType } from '@main/powersync/tables/enums';

/**
 * Has a label for each `GymDocumentType`, so a type added there does not compile until it is named
 * here.
 */
export const GYM_DOCUMENT_TYPE_LABELS: Readonly<Record<GymDocumentType, string>> = {
  REGULATIONS: 'Reglamento',
  CONTRACT: 'Contrato de membresía',
  WAIVER: 'Carta responsiva',
  PRIVACY_NOTICE: 'Aviso de privacidad',
};

/**
 * The columns of `SIGNABLE_SQL` in camel case; a field added here needs its column there too.
 */
export interface SignableDocument {
  id: string;
  documentType: GymDocumentType;
  fileName: string;
  r2Key: string;
  uploadedAt: string;
}

export interface DocumentSignature {
  id: string;
  gymDocumentId: string;
  documentType: GymDocumentType;
  signedAt: string;
  channel: string;
}

/**
 * `firma` and `firmaAnterior` are never set together. Both are null when the member has signed
 * neither this document nor an earlier one of its type.
 */
export interface EstadoDeFirma {
  documento: SignableDocument;
  /** Of this very document. */
  firma: DocumentSignature | null;
  /** Without `firma`: the latest of an earlier version of the document. */
  firmaAnterior: DocumentSignature | null;
}

/**
 * A document that drops out of this result, for instance by becoming inactive, moves its
 * signatures to the history, which holds those whose document is not listed here.
 */
const SIGNABLE_SQL = `SELECT id, document_type, file_name, r2_key, uploaded_at FROM "GYM_DOCUMENTS"
  WHERE gym_id = ? AND is_active = 1 AND deleted_at IS NULL AND mime_type = 'application/pdf'`;

const SIGNATURES_SQL = `SELECT id, gym_document_id, document_type, signed_at, channel FROM member_document_signatures
  WHERE member_id = ? AND deleted_at IS NULL`;

/**
 * `indexOf` gives -1 for a type outside the list, so such a document sorts ahead of the others.
 */
const placeOf = ({ documentType }: SignableDocument) => GYM_DOCUMENT_TYPES.indexOf(documentType);

/**
 * Matches by id and not by type, so the signature of a replaced contract does not settle the new
 * one.
 */
const signatureOf = (documentId: string, signatures: readonly DocumentSignature[]) =>
  signatures.find(({ gymDocumentId }) => gymDocumentId === documentId) ?? null;

/** The signatures of documents that are no longer to be signed, newest first. */
const historiaDeFirmas = (documents: readonly SignableDocument[], signatures: readonly DocumentSignature[]) =>
  signatures
    .filter(({ gymDocumentId }) => !documents.some(({ id }) => id === gymDocumentId))
    .sort((a, b) => compareInstants(b.signedAt, a.signedAt));

/**
 * With the contract `new` and signatures of the contracts `older` and `old`, `firma` is null and
 * `firmaAnterior` is that of `old`, the later one.
 */
function estadosDeFirma(
  documents: readonly SignableDocument[],
  signatures: readonly DocumentSignature[],
): EstadoDeFirma[] {
  // The order, newest first, is what makes the `find` by type below return the latest signature.
  const earlier = historiaDeFirmas(documents, signatures);
  return documents
    .toSorted((a, b) => placeOf(a) - placeOf(b) || compareInstants(a.uploadedAt, b.uploadedAt))
    .map((documento) => {
      const firma = signatureOf(documento.id, signatures);
      const ofSameType = earlier.find(({ documentType }) => documentType === documento.documentType);
      // Turns both the `false` of a signed document and the `undefined` of no match into null.
      return { documento, firma, firmaAnterior: (!firma && ofSameType) || null };
    });
}

/**
 * `every` is true for an empty list, so without the check of the length a request with no
 * documents would count as signed at once.
 */
export const todosFirmados = (documentIds: readonly string[], signatures: readonly DocumentSignature[]): boolean =>
  documentIds.length > 0 && documentIds.every((id) => signatureOf(id, signatures));

/** Live. Without a member nothing is signed. */
export function useFirmasDelSocio(memberId: string | null) {
  // In SQL `= NULL` matches no row, so without a gym or a member the read comes back empty.
  const { gymId } = useGymContext();
  const read = combineReads({
    documents: useRows<SignableDocument>(['gym-documents', 'firmables', gymId ?? 'none'], SIGNABLE_SQL, [gymId]),
    signatures: useRows<DocumentSignature>(['member-document-signatures', memberId ?? 'none'], SIGNATURES_SQL, [
      memberId,
    ]),
  });
  // Without data both lists are empty, and so is everything derived from them. Callers must look
  // at `isLoading` and `hasFailed` before they take that as an answer.
  const { documents = [], signatures = [] } = read.data ?? {};
  const estados = estadosDeFirma(documents, signatures);
  return {
    estados,
    pendientes: estados.filter(({ firma }) => !firma),
    firmas: signatures,
    historia: historiaDeFirmas(documents, signatures),
    isLoading: read.isLoading,
    /** That there are no documents, or that none is signed, would be a guess. */
    hasFailed: read.error !== null,
    refetch: read.refetch,
  };
}

export type FirmasDelSocio = ReturnType<typeof useFirmasDelSocio>;
