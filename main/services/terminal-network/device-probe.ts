/** Looks at the one address where somebody expects a terminal, and tells why it refuses their password. */
import type { ProbeResult, TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import type { AccessContext } from '../access/access-context';
import { isNeverActivated } from './sadp';
import type { TerminalClients } from './terminal-clients';

const USUAL_TIMEOUT_MS = 800;
/** A busy terminal takes longer than most, and calling it silent would send people to its cable. */
const PATIENT_TIMEOUT_MS = 3000;

export interface DeviceProbeRequest {
  ip: string;
  port?: number;
  credentials?: TerminalCredentials;
}

export const createDeviceProbe =
  (context: AccessContext, { probe }: TerminalClients) =>
  async ({ ip, ...options }: DeviceProbeRequest): Promise<ProbeResult> => {
    const usual = await probe(ip, { ...options, timeoutMs: USUAL_TIMEOUT_MS });
    const result = usual.reachable ? usual : await probe(ip, { ...options, timeoutMs: PATIENT_TIMEOUT_MS });
    const isRefused = options.credentials && result.isIsapiDevice && !result.deviceInfo;
    return isRefused ? { ...result, neverActivated: await isNeverActivated(context, ip) } : result;
  };
