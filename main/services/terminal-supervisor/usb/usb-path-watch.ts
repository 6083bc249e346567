/** Learns the USB path on which each terminal's adapter works well, and gives notice when the adapter leaves it. */
import { errorText } from '@main/bridge/envelope';
import type { UsbHop, UsbPathChange } from '@main/bridge/types/terminal-status.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../../access/access-context';
import type { PresenceRecords } from '../presence-records';
import { isOnline } from '../supervision-record';
import type { SupervisorCollaborators } from '../supervisor-collaborators';
import { readUsbPath } from './adapter-queries';
import { compareUsbPaths, type UsbPathDifference } from './compare-usb-paths';
import type { UsbBaseline } from './usb-baselines-store';
import { describeUsbPath, isCompleteUsbPath, usbPathKey } from './usb-path';
import { destinoDelCamino } from './usb-path-target';
import {
  baselineDue,
  contarSinDatos,
  debeLeerCamino,
  isSameNotice,
  newWatchState,
  type UsbPathWatchState,
} from './usb-watch-rules';

interface WatchCollaborators extends Pick<SupervisorCollaborators, 'network' | 'signals' | 'baselines'> {
  records: Pick<PresenceRecords, 'recordOf' | 'setTopologyChange'>;
  startPass: () => void;
}

interface PathRead {
  nicAlias: string;
  hops: UsbHop[];
  byModel: boolean;
}

export function createUsbPathWatch(context: AccessContext, collaborators: WatchCollaborators) {
  const { clock, auditLog, host } = context;
  const { network, signals, baselines, records, startPass } = collaborators;
  // The state object also marks a read as current: a read whose state was dropped or replaced
  // meanwhile discards its result.
  const states = new Map<string, UsbPathWatchState>();
  const nowText = () => new Date(clock.now()).toISOString();
  const noticeOf = (deviceId: string) => records.recordOf(deviceId)?.presence.topologyChange;

  // The later of the last flap edge and the last drop in the signals: 1000 and 1500 give 1500.
  // Null when neither is known, where Math.max without arguments would give -Infinity.
  function ultimoCorte({ id, ipAddress }: AccessControlDevice): number | null {
    const times = [records.recordOf(id)?.flapEdges.at(-1)?.at, signals.consultar(ipAddress)?.caidas.at(-1)];
    const known = times.filter((at) => at !== undefined);
    return known.length > 0 ? Math.max(...known) : null;
  }

  // Health counts from the last cut. Null while offline or flapping, and also when no cut is
  // known; baselineDue adopts nothing on null.
  function healthySince(device: AccessControlDevice): number | null {
    const record = records.recordOf(device.id);
    return isOnline(record) && !record?.presence.flapping ? ultimoCorte(device) : null;
  }

  // Does nothing without a notice, so it can be called on each read that finds the good path, and
  // only the first is audited.
  function withdrawNotice({ id: deviceId, name: deviceName }: AccessControlDevice, motivo: 'volvio' | 'linea-base') {
    const notice = noticeOf(deviceId);
    if (!notice) return;
    auditLog('TERMINAL_USB_PATH_CLEARED', { deviceId, deviceName, motivo, before: notice.before, after: notice.after });
    records.setTopologyChange(deviceId, undefined);
  }

  function giveNotice(
    device: AccessControlDevice,
    baseline: UsbBaseline,
    read: PathRead,
    difference: UsbPathDifference,
  ) {
    const { cambios: kinds, concentradoresNuevos: addedHubs, antes: before, ahora: after } = difference;
    const current = noticeOf(device.id);
    const nicAlias = baseline.nicAlias === read.nicAlias ? null : { before: baseline.nicAlias, after: read.nicAlias };
    const facts = { kinds, addedHubs, before, after, baselineAt: baseline.recordedAt };
    // detectedAt keeps its first time while both path texts stay the same, even if the alias or
    // the way of finding the adapter changed.
    const change: UsbPathChange = {
      ...facts,
      ...(nicAlias && { nicAlias }),
      ...(read.byModel && { readByModel: true }),
      detectedAt: current?.before === before && current.after === after ? current.detectedAt : nowText(),
    };
    // The comparison leaves out detectedAt. Without this return, each routine read of a moved
    // adapter would be audited and announced again.
    if (isSameNotice(current, change)) return;
    auditLog('TERMINAL_USB_PATH_CHANGED', { deviceId: device.id, deviceName: device.name, ...facts, nicAlias });
    records.setTopologyChange(device.id, change);
  }

  async function adoptPath(device: AccessControlDevice, previous: UsbBaseline | null, { nicAlias, hops }: PathRead) {
    const { id: deviceId, name: deviceName } = device;
    try {
      // Comes before the audit entry and the withdrawal: if saving fails, the notice stays and, as
      // caminoDesde is unchanged, a later read can try again.
      await baselines.save(deviceId, { recordedAt: nowText(), terminalIp: device.ipAddress, nicAlias, hops });
    } catch (error) {
      return auditLog('TERMINAL_USB_BASELINE_WRITE_ERROR', { deviceId, error: errorText(error) });
    }
    auditLog(previous ? 'TERMINAL_USB_BASELINE_UPDATED' : 'TERMINAL_USB_BASELINE_RECORDED', {
      deviceId,
      deviceName,
      nicAlias,
      camino: describeUsbPath(hops),
      anterior: previous && describeUsbPath(previous.hops),
      hops,
    });
    withdrawNotice(device, 'linea-base');
  }

  async function judgePath(
    device: AccessControlDevice,
    state: UsbPathWatchState,
    baseline: UsbBaseline | null,
    read: PathRead,
  ): Promise<void> {
    const firma = usbPathKey(read.hops);
    // Another key restarts the time on this path. With the path first read at minute 10 and the
    // last cut at minute 20, it is adopted by the first read from minute 50 on.
    if (firma !== state.firma) Object.assign(state, { firma, caminoDesde: clock.now() });
    const comparison = baseline && compareUsbPaths(baseline.hops, read.hops);
    if (comparison?.tipo === 'igual') return withdrawNotice(device, 'volvio');
    // An adapter found by its model is not the one through which the terminal answers.
    if (!read.byModel && baselineDue(healthySince(device), state.caminoDesde, clock.now()))
      return adoptPath(device, baseline, read);
    // Reached only when the path was not adopted. Without a baseline there is no path to have
    // left, so no notice is given.
    if (baseline && comparison?.tipo === 'distinto') giveNotice(device, baseline, read, comparison);
  }

  async function leerCaminoUsb(device: AccessControlDevice, state: UsbPathWatchState, cut: number | null) {
    const stored = await baselines.get(device.id);
    // A stored path with gaps would make a complete read look like a move, so it counts as none.
    const baseline = stored && isCompleteUsbPath(stored.hops) ? stored : null;
    const target = destinoDelCamino(device.ipAddress, baseline, await network.hostNetworkProfile().catch(() => null));
    const reading = target.tipo === 'leer' ? await readUsbPath(host, target.destino) : null;
    // The terminal may have been dropped during the awaits above, and its result must not bring
    // back a notice or a baseline.
    if (states.get(device.id) !== state) return;

    state.ultimaLecturaAt = clock.now();
    if (target.tipo === 'desconocido' || reading?.estado === 'sin-datos') return contarSinDatos(state, cut);
    // This is the cut known when the read began. A newer one that came during the read differs
    // from it and still gets its own read.
    state.corteCubierto = cut;
    if (target.tipo === 'nada' || !reading) return;
    state.sinDatosSeguidos = 0;
    await judgePath(device, state, baseline, { ...reading, byModel: 'modeloAdaptador' in target.destino });
  }

  async function readInBackground(device: AccessControlDevice, state: UsbPathWatchState, cut: number | null) {
    // Both flags change before the first await: enCurso keeps a second read from starting, and a
    // request made from now on sets forzada again, which is checked at the end.
    state.enCurso = true;
    state.forzada = false;
    try {
      await leerCaminoUsb(device, state, cut);
    } catch (error) {
      // A failure counts as a try without data. Setting the time keeps a failing read from being
      // repeated on each pass.
      state.ultimaLecturaAt = clock.now();
      contarSinDatos(state, cut);
      auditLog('TERMINAL_USB_PATH_ERROR', { deviceId: device.id, error: errorText(error) });
    }
    // Must come before startPass, as debeLeerCamino refuses while a read is in progress.
    state.enCurso = false;
    // Whoever asked during this read may have moved the adapter after it began.
    if (state.forzada && states.get(device.id) === state) startPass();
  }

  return {
    /** Starts a read when one is due, and returns at once. */
    revisarCaminoUsb(device: AccessControlDevice, now: number): void {
      if (!records.recordOf(device.id)) return;
      const state = states.get(device.id) ?? newWatchState();
      states.set(device.id, state);
      const cut = ultimoCorte(device);
      if (debeLeerCamino(state, cut, now)) void readInBackground(device, state, cut);
    },
    // Only sets the flags. The reads start when a pass calls revisarCaminoUsb, and skip both time
    // limits but not a read in progress.
    forceReads(): void {
      for (const state of states.values()) state.forzada = true;
    },
    keepOnly(deviceIds: ReadonlySet<string>): void {
      // A Map allows deletion during the walk. A terminal that comes back gets a new state, so its
      // time on the path starts over.
      for (const deviceId of states.keys()) if (!deviceIds.has(deviceId)) states.delete(deviceId);
    },
  };
}
