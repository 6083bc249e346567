/** Whether a member without a number waits for a registration that is on its way, or for terminals that are off. */
import { joinedWithAnd } from '@/common/text/words';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { Clock } from '../access/clock';
import type { UploadCollaborators } from './upload-collaborators';

type Reachability = 'responde' | 'no-responde' | 'desconocido';

/**
 * A terminal that sent a notice within this time counts as answering, without a probe.
 */
const PUSH_FRESH_MS = 40_000;
const UPLOAD_PROBE_TIMEOUT_MS = 2500;
/** The probe waits for the terminal's turn. One that is busy for longer isn't unreachable. */
const VERDICT_LIMIT_MS = UPLOAD_PROBE_TIMEOUT_MS + 500;

export function reachabilityOfTerminals(
  clock: Clock,
  { clients, signals }: Pick<UploadCollaborators, 'clients' | 'signals'>,
  terminals: readonly AccessControlDevice[],
): Promise<Reachability[]> {
  // Taken once, so that the terminals are judged against the same moment.
  const now = clock.now();

  const terminalReachability = ({ ipAddress, port }: AccessControlDevice) =>
    new Promise<Reachability>((resolve) => {
      // Without any notice the silence is Infinity, which leads to the probe. A negative silence,
      // from a clock that was set back, does too.
      const silentForMs = now - (signals.consultar(ipAddress)?.ultimoAvisoAt ?? -Infinity);
      if (silentForMs >= 0 && silentForMs < PUSH_FRESH_MS) return resolve('responde');
      // The limit is 3000 ms, 2500 for the probe and 500 to spare. A promise settles only once, so
      // a probe that ends later changes nothing.
      const cancelLimit = clock.after(VERDICT_LIMIT_MS, () => resolve('desconocido'));
      void clients.probe(ipAddress, { port, timeoutMs: UPLOAD_PROBE_TIMEOUT_MS }).then((found) => {
        cancelLimit();
        // Something that answers at the address without being recognised as an ISAPI device gives
        // 'desconocido'. Only an address that can't be reached gives 'no-responde'.
        if (found.isIsapiDevice) resolve('responde');
        else resolve(found.reachable ? 'desconocido' : 'no-responde');
      });
    });

  // The verdicts keep the order of `terminals`, so a caller can match them by index.
  return Promise.all(terminals.map(terminalReachability));
}

export function unreachableTerminalsMessage(names: readonly string[]): string {
  const quoted = names.map((name) => `«${name}»`);
  const subject =
    quoted.length > 1
      ? `Los terminales ${joinedWithAnd(quoted)} no responden`
      : ['El terminal', ...quoted, 'no responde'].join(' ');
  return `${subject}, así que el socio todavía no está dado de alta en él. Se dará de alta solo en cuanto el terminal vuelva a responder, y entonces podrás registrar su huella. La huella capturada se conserva.`;
}
