/** Stores a fingerprint on a terminal, which answers 200 and tells reader by reader whether it took the template. */
import { loggableJson } from './digest-http-client';
import { IsapiError } from './isapi-errors';
import type { IsapiTransport } from './isapi-transport';

export interface FingerprintRejection {
  id: number | string;
  status: number | undefined;
  /** For a duplicate, the number of the person who holds that finger. */
  errorMsg?: string;
}

interface ReaderStatus {
  id?: number;
  cardReaderRecvStatus?: number;
  errorMsg?: string;
}

const NOT_APPLIED_STATUS = 0;
const STORED_STATUS = 1;
const DUPLICATE_FINGER_STATUS = 5;

class HuellaRechazadaError extends IsapiError {
  override name = 'HuellaRechazadaError';
  readonly rechazos: FingerprintRejection[];

  constructor(rechazos: FingerprintRejection[], detail: string, code: IsapiError['code'] = 'FINGERPRINT_REJECTED') {
    super(code, `El terminal no registró la huella (${detail})`);
    this.rechazos = rechazos;
  }
}

export class HuellaDuplicadaError extends HuellaRechazadaError {
  override name = 'HuellaDuplicadaError';
  readonly titularEmployeeNo: string | null;

  constructor(rechazos: FingerprintRejection[]) {
    const holder = rechazos.find(({ errorMsg }) => errorMsg)?.errorMsg ?? null;
    const detail = `la huella ya está registrada para otra persona${holder ? `, número ${holder}` : ''}`;
    super(rechazos, detail, 'FINGERPRINT_DUPLICATE');
    this.titularEmployeeNo = holder;
  }
}

function fingerprintStatusList(answer: unknown): ReaderStatus[] {
  const list = (answer as { FingerPrintStatus?: { StatusList?: unknown } } | null)?.FingerPrintStatus?.StatusList;
  return Array.isArray(list) ? list : [];
}

export const hasFingerprintStatusList = (answer: unknown): boolean => fingerprintStatusList(answer).length > 0;

const fingerprintRejections = (answer: unknown): FingerprintRejection[] =>
  fingerprintStatusList(answer)
    .filter(({ cardReaderRecvStatus }) => cardReaderRecvStatus !== STORED_STATUS)
    .map(({ id = '?', cardReaderRecvStatus: status, errorMsg }) => ({
      id,
      status,
      ...(errorMsg && { errorMsg: String(errorMsg) }),
    }));

const describeRejection = ({ id, status }: FingerprintRejection) =>
  status === NOT_APPLIED_STATUS
    ? `módulo ${id}: no aplicó la huella (código 0 — suele significar que la persona no está en el terminal)`
    : `módulo ${id}: código ${status}`;

export async function uploadFingerprint(
  { deviceId, auditLog, request, reported }: IsapiTransport,
  employeeNo: string,
  fingerData: string,
  fingerPrintID: number,
): Promise<unknown> {
  const finger = { employeeNo, fingerPrintID };
  auditLog('ISAPI_UPLOAD_FINGERPRINT_START', { ...finger, deviceId, dataLength: fingerData.length });
  const body = { FingerPrintCfg: { ...finger, fingerType: 'normalFP', enableCardReader: [1], fingerData } };
  const answer = await request('POST', '/ISAPI/AccessControl/FingerPrint/SetUp?format=json', { body }).catch(
    (failure: unknown) => {
      throw reported(failure, 'ISAPI_UPLOAD_FINGERPRINT_ERROR', finger);
    },
  );
  const response: unknown = JSON.parse(loggableJson(answer));
  const rechazos = fingerprintRejections(answer);
  if (rechazos.length === 0) {
    auditLog('ISAPI_UPLOAD_FINGERPRINT_SUCCESS', { ...finger, response });
    return answer;
  }
  auditLog('ISAPI_UPLOAD_FINGERPRINT_REJECTED', { ...finger, deviceId, rechazos, response });
  if (rechazos.every(({ status }) => status === DUPLICATE_FINGER_STATUS)) throw new HuellaDuplicadaError(rechazos);
  throw new HuellaRechazadaError(rechazos, rechazos.map(describeRejection).join('; '));
}
