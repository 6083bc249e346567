/** Tells network failures from other failures by the "net::ERR_…" names of the browser's network stack. */

const OFFLINE_CODE =
  /^ERR_(INTERNET_DISCONNECTED|NETWORK_CHANGED|NETWORK_ACCESS_DENIED|NETWORK_IO_SUSPENDED|NAME_NOT_RESOLVED|NAME_RESOLUTION_FAILED|ADDRESS_UNREACHABLE|SOCKET_NOT_CONNECTED|TIMED_OUT|EMPTY_RESPONSE|CONNECTION_\w+|TUNNEL_CONNECTION_FAILED|PROXY_\w+|QUIC_PROTOCOL_ERROR)$/;

const textOf = (failure: unknown): string =>
  typeof failure === 'string' ? failure : failure instanceof Error ? failure.message : '';

/** The names in an error or a text, such as ERR_NAME_NOT_RESOLVED, without their "net::". */
export const netCodesIn = (failure: unknown): string[] =>
  [...textOf(failure).matchAll(/net::(ERR_\w+)/g)].map(([, code]) => code!);

/** Certificate errors, aborted loads and the server's answers are not network failures. */
export const isOfflineNetCode = (code: string): boolean => OFFLINE_CODE.test(code);

export const esErrorDeRed = (failure: unknown): boolean => netCodesIn(failure).some(isOfflineNetCode);

export const isCertificateDateError = (failure: unknown): boolean =>
  netCodesIn(failure).includes('ERR_CERT_DATE_INVALID');
