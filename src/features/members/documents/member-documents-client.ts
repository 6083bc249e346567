/** Asks the server to have a member's documents signed, and for those already signed. */
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { pathOf, withKey } from '@/common/rest/api-client';
import { toRemoteError, wrapApiResult } from '@/common/rest/api-result';
import { bodyRecordOf } from '@/common/rest/http-error';
import { createApiClient } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';

/** On the member's phone, by a link to send, or on this computer's screen. */
export type SigningChannel = 'DESK_QR' | 'LINK' | 'DESK_SCREEN';

interface SigningLink {
  /** The signing page. */
  url: string;
  expiresAt: string;
  expiresInMs?: number;
}

export interface SigningRequest extends SigningLink {
  documents?: { id: string; documentType: string; title: string }[];
  /** When the link ends by this computer's clock, in epoch milliseconds. */
  venceLocal: number;
}

/** A clock that is wrong here must not shorten or lengthen the link. */
function signingExpiryLocal({ expiresAt, expiresInMs }: SigningLink, now = Date.now()): number {
  const isKnown = typeof expiresInMs === 'number' && Number.isFinite(expiresInMs) && expiresInMs >= 0;
  return isKnown ? now + expiresInMs : (leerMarcaDeTiempo(expiresAt) ?? NaN);
}

// The addresses that travel here open a member's documents.
const documents = createApiClient('/member-documents', { enableLogging: false });

export const memberDocumentsClient = {
  createSigningRequest: (memberId: string, channel: SigningChannel): Promise<ResultEnvelope<SigningRequest>> =>
    wrapApiResult(async () => {
      const { data } = await documents.post<Omit<SigningRequest, 'venceLocal'>>('/signing-requests', {
        memberId,
        channel,
      });
      return { data: { ...data, venceLocal: signingExpiryLocal(data) } };
    }, 'No se pudo preparar la firma'),

  getSignedDocumentUrl: (signatureId: string): Promise<ResultEnvelope<{ url: string }>> =>
    wrapApiResult(
      () => documents.get(`/signatures${pathOf(signatureId, '/download-url')}`),
      'No se pudo abrir el documento firmado',
    ),

  notifyAppToSign: async (memberId: string): Promise<ResultEnvelope<unknown>> => {
    try {
      return { success: true, data: (await documents.post('/notify-app', { memberId }, withKey())).data };
    } catch (error) {
      const failure = toRemoteError(error, 'No se pudo avisar a su app');
      const code = bodyRecordOf(error)?.code;
      return { success: false, error: typeof code === 'string' ? { ...failure, code } : failure };
    }
  },
};

const NOTIFY_APP_ERROR_TEXTS: Readonly<Record<string, string>> = {
  NOTHING_TO_SIGN: 'No tiene documentos pendientes de firma.',
  NOT_LINKED: 'Su app ya no está vinculada. Que firme con el QR o el link.',
  APP_NOT_READY: 'Su app todavía no recibe este aviso. Que firme con el QR o el link.',
  MEMBER_NOT_FOUND: 'El socio aún no llega al servidor. Intenta en unos segundos.',
  NETWORK_ERROR: 'Sin conexión: no se pudo avisar a su app.',
};

export function notifyAppResultText(answer: ResultEnvelope<unknown>): string {
  if (answer.success) return 'Aviso enviado: le llegará a su app para firmar.';
  return NOTIFY_APP_ERROR_TEXTS[answer.error.code] ?? (answer.error.message || 'No se pudo avisar a su app.');
}
