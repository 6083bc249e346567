/** Which of the gym's documents a member signs, and which they have signed. */
import { combineReads } from '@/common/async/read';
import { compareInstants } from '@/common/days/timestamps';
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import { GYM_DOCUMENT_TYPES, type GymDocumentType } from '@main/powersync/tables/enums';

export const GYM_DOCUMENT_TYPE_LABELS: Readonly<Record<GymDocumentType, string>> = {
  REGULATIONS: 'Reglamento',
  CONTRACT: 'Contrato de membresía',
  WAIVER: 'Carta responsiva',
  PRIVACY_NOTICE: 'Aviso de privacidad',
};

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

export interface EstadoDeFirma {
  documento: SignableDocument;
  /** Of this very document. */
  firma: DocumentSignature | null;
}

const SIGNABLE_SQL = `SELECT id, document_type, file_name, r2_key, uploaded_at FROM "GYM_DOCUMENTS"
  WHERE gym_id = ? AND is_active = 1 AND deleted_at IS NULL AND mime_type = 'application/pdf'`;

const SIGNATURES_SQL = `SELECT id, gym_document_id, document_type, signed_at, channel FROM member_document_signatures
  WHERE member_id = ? AND deleted_at IS NULL`;

const placeOf = ({ documentType }: SignableDocument) => GYM_DOCUMENT_TYPES.indexOf(documentType);

export const estadosDeFirma = (
  documents: readonly SignableDocument[],
  signatures: readonly DocumentSignature[],
): EstadoDeFirma[] =>
  documents
    .toSorted((a, b) => placeOf(a) - placeOf(b) || compareInstants(a.uploadedAt, b.uploadedAt))
    .map((documento) => ({
      documento,
      firma: signatures.find(({ gymDocumentId }) => gymDocumentId === documento.id) ?? null,
    }));

/** Live. Without a member nothing is signed. */
export function useFirmasDelSocio(memberId: string | null) {
  const { gymId } = useGymContext();
  const documents = useRows<SignableDocument>(['gym-documents', 'firmables', gymId ?? 'none'], SIGNABLE_SQL, [gymId]);
  const signatures = useRows<DocumentSignature>(['member-document-signatures', memberId ?? 'none'], SIGNATURES_SQL, [
    memberId,
  ]);
  const read = combineReads({ documents, signatures });
  const estados = read.data ? estadosDeFirma(read.data.documents, read.data.signatures) : [];
  return {
    estados,
    pendientes: estados.filter(({ firma }) => !firma),
    isLoading: read.isLoading,
    /** That there are no documents, or that none is signed, would be a guess. */
    hasFailed: read.error !== null,
  };
}
