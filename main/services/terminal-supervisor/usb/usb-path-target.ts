/** Which of this computer's adapters is read for a terminal's USB path. */
import type { HostNetworkProfile } from '@main/bridge/types/terminal-network.types';
import { lacksAdapterDetails, nicCandidates, pickTerminalNic } from '../../terminal-network/nic-rules';
import type { UsbPathTarget } from './adapter-queries';
import type { UsbBaseline } from './usb-baselines-store';
import { usbAdapterModel } from './usb-path';

/** "nada": the terminal has no adapter of its own. "desconocido": the adapters could not be read. */
export type PathDestination = { tipo: 'leer'; destino: UsbPathTarget } | { tipo: 'nada' } | { tipo: 'desconocido' };

export function destinoDelCamino(
  terminalIp: string,
  baseline: Pick<UsbBaseline, 'nicAlias' | 'hops'> | null,
  profile: Pick<HostNetworkProfile, 'nics' | 'disconnectedNics'> | null,
): PathDestination {
  if (!profile || lacksAdapterDetails(profile.nics)) return { tipo: 'desconocido' };
  const candidates = nicCandidates(profile);
  // The usual adapter comes first only while it has a link: with the cable in another one it would hide the change.
  const usual = candidates.filter(
    ({ interfaceAlias, connected }) => connected && interfaceAlias === baseline?.nicAlias,
  );
  const usualPick = pickTerminalNic(terminalIp, usual);
  const pick = usualPick.ok ? usualPick : pickTerminalNic(terminalIp, candidates);
  if (pick.ok) return { tipo: 'leer', destino: { nicAlias: pick.alias } };

  // In another port, an adapter without a serial number becomes a new card without an address.
  const modeloAdaptador = pick.reason === 'NOT_FOUND' && baseline && usbAdapterModel(baseline.hops);
  if (!modeloAdaptador) return { tipo: 'nada' };
  return {
    tipo: 'leer',
    destino: { modeloAdaptador, excluir: candidates.map(({ interfaceAlias }) => interfaceAlias) },
  };
}
