/** Terminal presences for tests. */
import type { FlapEvidence, TerminalPresence, UsbPathChange } from '@main/bridge/types/terminal-status.types';

/**
 * Reachability follows the given state: any state but ONLINE makes isapiReachable false. An
 * explicit isapiReachable still wins, because the given fields are spread last.
 */
export const presenceOf = (given: Partial<TerminalPresence> = {}): TerminalPresence => ({
  state: 'ONLINE',
  deviceId: 't1',
  deviceName: 'Entrada',
  registeredIp: '192.168.1.201',
  sadp: null,
  isapiReachable: (given.state ?? 'ONLINE') === 'ONLINE',
  elapsedMs: 12,
  addressingType: 'static',
  linkDown: false,
  linkNicAlias: null,
  flapping: false,
  ...given,
});

/**
 * The window of 900_000 ms is fifteen minutes.
 */
export const flapEvidenceOf = (given: Partial<FlapEvidence> = {}): FlapEvidence => ({
  changes: 4,
  reachabilityFlips: 3,
  windowMs: 900_000,
  since: '2026-03-09T15:00:00.000Z',
  nicAlias: null,
  ...given,
});

/**
 * By default only the port changed and nicAlias is absent, so the texts use the port wording and
 * name no network card.
 */
export const pathChangeOf = (given: Partial<UsbPathChange> = {}): UsbPathChange => ({
  kinds: ['port'],
  addedHubs: [],
  before: 'puerto 2',
  after: 'puerto 3',
  baselineAt: '2026-03-01T15:00:00.000Z',
  detectedAt: '2026-03-09T15:00:00.000Z',
  ...given,
});
