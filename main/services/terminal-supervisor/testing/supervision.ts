/** A running supervisor with simulated terminals, on a clock that the test moves. */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { onTestFinished, vi } from 'vitest';
import type { NewDevice } from '@main/bridge/types/terminals.types';
import { SPARE_ADAPTER } from '../../../../service/devices/adapters';
import { probeMatch } from '../../../../service/devices/terminal/datagrams';
import { localTime } from '../../../../service/devices/terminal/settings-routes';
import type { SimulatedTerminal } from '../../../../service/devices/terminal/simulated-terminal';
import type { TerminalState } from '../../../../service/devices/terminal/terminal-state';
import { createTerminalSignals } from '../../door/terminal-signals';
import { createHostProfile } from '../../terminal-network/host-profile';
import { isLocalAddress, probeLocalAddress } from '../../terminal-network/local-addresses';
import { parseProbeMatch } from '../../terminal-network/sadp';
import { createSentAddresses } from '../../terminal-network/sent-address';
import { createTerminalClients } from '../../terminal-network/terminal-clients';
import { createTerminalContext } from '../../terminals/testing/terminal-context';
import { createTerminalSupervisor } from '../create-terminal-supervisor';
import type { SupervisorCollaborators } from '../supervisor-collaborators';
import { createUsbBaselinesStore } from '../usb/usb-baselines-store';

/**
 * One step of the test clock, in milliseconds; `run` moves by it, and the log divides by it to
 * give its times in seconds.
 */
export const SECOND = 1000;

type Network = SupervisorCollaborators['network'];

/** Knows which calls are still running, so that the clock never moves under work in the background. */
function createCallTracker() {
  // Holds one promise per call still in progress. Each removes itself when its call ends, so an
  // empty set means nothing tracked is pending.
  const running = new Set<Promise<unknown>>();
  return {
    // Wraps a service so that its method calls are counted. Methods are called without their
    // `this`, so only services built from closures fit.
    tracked: <T extends object>(service: T): T =>
      new Proxy(service, {
        get(target, name) {
          const member: unknown = Reflect.get(target, name);
          if (typeof member !== 'function') return member;
          return (...args: unknown[]) => {
            const result: unknown = member(...args);
            // `allSettled` keeps a failed call from rejecting in the tracker, while the caller
            // still receives the original promise and its error. A plain value counts as a call
            // that ends at once.
            const ended: Promise<unknown> = Promise.allSettled([result]).then(() => running.delete(ended));
            running.add(ended);
            return result;
          };
        },
      }),
    async settle(): Promise<void> {
      // A finished call may lead its caller to start another, so one wait isn't enough. The extra
      // turn of the event loop lets such follow-up calls register before the size is checked.
      do {
        await Promise.all(running);
        await nextTurn();
      } while (running.size > 0);
    },
  };
}

/** `zone` is the gym's; null is a replica that hasn't synced yet. */
export async function startSupervision({
  now = '2026-01-09T15:00:00Z',
  zone = 'America/Mexico_City',
}: { now?: string; zone?: string | null } = {}) {
  vi.spyOn(console, 'log').mockReturnValue();
  const test = await createTerminalContext({ now });
  const { clock, registry, network: simulated } = test;
  if (zone) test.memory.put('GYMS', { id: 'g1', timezone: zone });
  const { tracked, settle } = createCallTracker();
  const startedAt = clock.now();
  const log: { action: string; details: Record<string, unknown>; second: number }[] = [];
  // Replaces the context's audit log, so that tests can read what was logged and when. An entry
  // made after three steps of `run` has second 3.
  const auditLog = (action: string, details: unknown) =>
    void log.push({ action, details: details as Record<string, unknown>, second: (clock.now() - startedAt) / SECOND });
  // The host is tracked too, because programs started through it, such as the PowerShell reads,
  // also run in the background.
  const context = { ...test.context, auditLog, host: tracked(test.context.host) };
  const linesOf = (actionEnd: string) => log.filter(({ action }) => action.endsWith(actionEnd));

  // The real discovery ends by the clock, which would have to move while answers are on their way.
  const discoveries = vi.fn<Network['runSadpProbe']>(async () => ({
    devices: simulated.terminals
      .filter(({ isRunning, state }) => isRunning && state.pluggedInto)
      .map(({ state, address }) => ({
        ...parseProbeMatch(probeMatch(state, address).toString())!,
        respondedFrom: address ?? '0.0.0.0',
      })),
    interfacesProbed: [],
    warnings: [],
  }));
  const provision = vi.fn<Network['provisionTerminalAddress']>(async () => ({
    outcome: 'lease-not-applied',
    message: '',
  }));
  // Leaves provisioning out of the type because the untracked mock is laid over the tracked proxy
  // below, as an own property that hides nothing else.
  const network: Omit<Network, 'provisionTerminalAddress'> = {
    ...createHostProfile(context, { getPendingTempIp: async () => null }),
    isLocalAddress: (ip) => isLocalAddress(context.host, ip),
    probeLocalAddress: (...target) => probeLocalAddress(context, ...target),
    runSadpProbe: discoveries,
    followTerminal: createSentAddresses(context, createTerminalClients(test)).followTerminal,
  };
  const signals = createTerminalSignals(context, { registry });
  const baselines = createUsbBaselinesStore(context);
  const supervisor = createTerminalSupervisor(context, {
    registry: tracked(registry),
    clients: {
      probe: tracked(test.clients).probe,
      async clientFor(device, options) {
        // Logged before the client exists, so an attempt that fails to get one still counts in
        // `probesOf`.
        auditLog('PROBE', { deviceId: device.id });
        // Tracked twice: once for obtaining the client, and once for the requests later made
        // through it.
        return tracked(await tracked(test.clients).clientFor(device, options));
      },
    },
    // Provisioning isn't tracked: a test may keep it running while the clock moves.
    network: Object.assign(Object.create(tracked(network)) as Network, { provisionTerminalAddress: provision }),
    signals,
    baselines: tracked(baselines),
  });
  supervisor.start();
  onTestFinished(async () => {
    // Stopping comes first, so that `settle` waits only for work already begun and nothing leaks
    // into the next test.
    supervisor.stop();
    await settle();
  });

  async function add(state: Partial<TerminalState> = {}, record: Partial<NewDevice> = {}) {
    // `state` is spread last, so a test can still choose its own `heartbeatMs`.
    const terminal = await test.addTerminal(record, { heartbeatMs: 0, ...state });
    return { terminal, id: terminal.device.id };
  }

  // Hands the event straight to the signals, stamped with the terminal's own local time. The
  // terminal must have an address, since the signal is registered under it.
  const post = ({ state, address }: SimulatedTerminal, event: object) =>
    signals.registrar({ dateTime: localTime(state, clock.now()), ...event }, address!);

  return {
    supervisor,
    clock,
    registry,
    baselines,
    network,
    simulated,
    provision,
    discoveries,
    settle,
    add,
    /** On a cable of its own, to the spare adapter. */
    addDirect(state: Partial<TerminalState> = {}, record: Partial<NewDevice> = {}) {
      simulated.changeAdapter(SPARE_ADAPTER, { dhcp: false, addresses: [{ ip: '192.0.0.10', prefixLength: 24 }] });
      return add({ pluggedInto: SPARE_ADAPTER, ipAddress: '192.0.0.64', ...state }, record);
    },
    /** Lets the time pass, and does `repeated` at its start and then at that interval. */
    async run(ms: number, repeated?: { every: number; act(): void }): Promise<void> {
      // Rounds up to whole seconds: 2500 ms takes three steps. With `every` at 30 seconds, a run
      // of 60 acts at 0 and 30 but not at 60. An interval that isn't a whole number of seconds
      // acts only where the two coincide.
      for (let passed = 0; passed < ms; passed += SECOND) {
        if (repeated && passed % repeated.every === 0) repeated.act();
        // Work started by `act` or by the caller must end before the clock moves, or it would see
        // a later time than the one it began at.
        await settle();
        await clock.advance(SECOND);
        // Lets the work of the timers that just fired finish, so the caller can assert as soon as
        // `run` returns.
        await settle();
      }
    },
    heartbeat: (terminal: SimulatedTerminal) => post(terminal, { eventType: 'heartBeat' }),
    reportDrop: (terminal: SimulatedTerminal) =>
      post(terminal, { AccessControllerEvent: { majorEventType: 2, subEventType: 39 } }),
    pushes: () => test.pushed('access-control:terminal-status'),
    audited: (actionEnd: string) => linesOf(actionEnd).map(({ details }) => details),
    /** Since the start. */
    secondsOf: (actionEnd: string) => linesOf(actionEnd).map(({ second }) => second),
    probesOf: (id: string) =>
      linesOf('PROBE').flatMap(({ details, second }) => (details.deviceId === id ? [second] : [])),
    // Recognises a read by its environment variables, so any program given one of them counts,
    // whatever its script.
    usbReads: () => simulated.programsRun.filter(({ env }) => env.VEK_NIC_ALIAS ?? env.VEK_NIC_PNP).length,
  };
}
