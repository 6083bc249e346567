/** Finds out whether a terminal answers at an address, without a registry record. */
import type { ProbeResult, TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import type { AccessContext } from '../access/access-context';
import { DEVICE_INFO_PATH } from './device-operations';
import { createDigestHttpClient } from './digest-http-client';
import { answerOf, exchange, type HttpTarget } from './http-exchange';
import { terminalKey, type WithTerminalTurn } from './terminal-turns';
import { XML_HEADERS, xmlFields } from './xml-fields';

interface ProbeOptions {
  /** 80 by default. */
  port?: number;
  /** 500 by default. */
  timeoutMs?: number;
  /** With them, the result tells which terminal it is. */
  credentials?: TerminalCredentials;
}

/** Never rejects. */
export type Probe = (ipAddress: string, options?: ProbeOptions) => Promise<ProbeResult>;

const MIN_AUTHENTICATED_TIMEOUT_MS = 3000;
const IDENTITY_FIELDS = ['deviceName', 'model', 'serialNumber', 'macAddress', 'firmwareVersion'] as const;

export function createProbe(
  { host, auditLog }: Pick<AccessContext, 'host' | 'auditLog'>,
  withTerminalTurn: WithTerminalTurn,
): Probe {
  async function ask(target: HttpTarget, credentials?: TerminalCredentials): Promise<ProbeResult> {
    const { status, headers } = await exchange(target, { method: 'GET', url: `${DEVICE_INFO_PATH}?format=json` });
    const isIsapiDevice = status === 200 || (status === 401 && /digest/i.test(headers['www-authenticate'] ?? ''));
    const found = { reachable: true, isIsapiDevice };
    if (!isIsapiDevice || !credentials) return found;
    try {
      const timeoutMs = Math.max(target.timeoutMs, MIN_AUTHENTICATED_TIMEOUT_MS);
      const client = createDigestHttpClient({ ...target, timeoutMs }, credentials, auditLog);
      const { body } = await client.request({ method: 'GET', url: DEVICE_INFO_PATH, headers: XML_HEADERS });
      return { ...found, deviceInfo: xmlFields(body, IDENTITY_FIELDS) };
    } catch (failure) {
      if (answerOf(failure)) return found;
      throw failure;
    }
  }

  return (ipAddress, { port = 80, timeoutMs = 500, credentials } = {}) =>
    withTerminalTurn(terminalKey(ipAddress, port), () => ask({ host, ipAddress, port, timeoutMs }, credentials)).catch(
      () => ({ reachable: false, isIsapiDevice: false }),
    );
}
