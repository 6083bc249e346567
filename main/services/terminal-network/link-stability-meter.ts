/** Watches the link to a terminal for a while: one look would accept a link that is up only part of the time. */
import type { LinkStabilityReport } from '@main/bridge/types/terminal-network.types';
import type { AccessContext } from '../access/access-context';
import { localIPv4Addresses } from './local-addresses';
import { sameSubnet } from './nic-rules';

const LINK_SAMPLE_MS = 400;
const LINK_WATCH_MAX_MS = 600_000;

export interface LinkStabilityMeter {
  /** Replaces the measurement in progress. */
  start(terminalIp: string): void;
  /** Null when nothing was being measured. */
  stop(): LinkStabilityReport | null;
}

/**
 * The optional fields are empty at the start: previousUp before the first sample, downSince while
 * no drop is open.
 */
interface Measurement {
  terminalIp: string;
  startedAt: number;
  samples: number;
  upSamples: number;
  transitions: number;
  longestDownMs: number;
  nicAlias: string | null;
  previousUp?: boolean;
  downSince?: number;
  cancelSample?: () => void;
}

export function createLinkStabilityMeter({ host, clock, auditLog }: AccessContext): LinkStabilityMeter {
  let live: Measurement | undefined;

  /** The system lists an adapter's addresses only while its link is up. */
  const adapterFacing = (terminalIp: string) =>
    localIPv4Addresses(host).find(({ address, netmask }) => sameSubnet(address, terminalIp, netmask))?.alias;

  // Does nothing without an open drop, so it can be called on every sample that is up and once
  // more at the end.
  function closeDrop(measurement: Measurement): void {
    if (measurement.downSince === undefined) return;
    measurement.longestDownMs = Math.max(measurement.longestDownMs, clock.now() - measurement.downSince);
    measurement.downSince = undefined;
  }

  function sample(measurement: Measurement): void {
    const alias = adapterFacing(measurement.terminalIp);
    const isUp = alias !== undefined;
    measurement.samples++;
    if (isUp) {
      measurement.upSamples++;
      // Stays set through later drops, so the report names the last adapter that faced the
      // terminal even if the link ends down.
      measurement.nicAlias = alias;
      closeDrop(measurement);
    } else {
      // Keeps the time of the first sample that was down. Overwriting it would shorten the drop to
      // a single interval.
      measurement.downSince ??= clock.now();
    }
    // Before the first sample previousUp is undefined, which equals neither true nor false, so the
    // first state is no transition.
    if (measurement.previousUp === !isUp) measurement.transitions++;
    measurement.previousUp = isUp;
  }

  // Each sample plans the next, and cancelSample is replaced each time so that start and stop
  // cancel the one still pending.
  function scheduleSample(measurement: Measurement): void {
    measurement.cancelSample = clock.after(LINK_SAMPLE_MS, () => {
      // Ends the chain without counting. The measurement itself stays, so stop can still report
      // it.
      if (clock.now() - measurement.startedAt > LINK_WATCH_MAX_MS) return;
      scheduleSample(measurement);
      sample(measurement);
    });
  }

  return {
    start(terminalIp) {
      // Without this the old chain would go on sampling a measurement that nobody can read.
      live?.cancelSample?.();
      const counts = { samples: 0, upSamples: 0, transitions: 0, longestDownMs: 0 };
      live = { terminalIp, startedAt: clock.now(), nicAlias: null, ...counts };
      scheduleSample(live);
    },
    stop() {
      if (!live) return null;
      live.cancelSample?.();
      // Before the fields are read, or a drop that lasts until now would be missing from
      // longestDownMs.
      closeDrop(live);
      const { terminalIp, nicAlias, startedAt, samples, upSamples, transitions, longestDownMs } = live;
      live = undefined;
      // The percentage is rounded to one decimal: 1 of 6 gives 166.67, then 167, then 16.7.
      // Without samples it is 0, not a division by zero.
      const report = {
        nicAlias,
        durationMs: clock.now() - startedAt,
        samples,
        transitions,
        upPercent: samples === 0 ? 0 : Math.round((upSamples * 1000) / samples) / 10,
        longestDownMs,
        startedAt: new Date(startedAt).toISOString(),
      };
      auditLog('LINK_STABILITY_MEASURED', { terminalIp, ...report });
      return report;
    },
  };
}
