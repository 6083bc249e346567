/** This computer's own addresses, and which of them faces a terminal. */
import type { AccessContext } from '../access/access-context';
import type { EventHostIpResult, LocalAddressProbe } from './terminal-network';

type Surroundings = Pick<AccessContext, 'host' | 'clock'>;

/** Those of the adapters that are up, loopback aside, in the system's order. */
export const localIPv4Addresses = (host: Surroundings['host']) =>
  Object.entries(host.networkInterfaces()).flatMap(([alias, addresses = []]) =>
    addresses
      .filter(({ family, internal }) => family === 'IPv4' && !internal)
      .map(({ address, netmask }) => ({ alias, address, netmask })),
  );

export const isLocalAddress = (host: Surroundings['host'], ip: string): boolean =>
  ip !== '0.0.0.0' && localIPv4Addresses(host).some(({ address }) => address === ip);

const stripIpv4Mapped = (address: string) => address.replace(/^::ffff:/i, '');

export function probeLocalAddress({ host, clock }: Surroundings, ip: string, port = 80, timeoutMs = 2500) {
  const startedAt = clock.now();
  return new Promise<Omit<LocalAddressProbe, 'elapsedMs'>>((resolve) => {
    const socket = host.connect(ip, port);
    const cancelLimit = clock.after(timeoutMs, () => finish({ localAddress: null, error: 'timeout' }));
    function finish(outcome: Omit<LocalAddressProbe, 'elapsedMs'>) {
      cancelLimit();
      socket.destroy();
      resolve(outcome);
    }
    socket.on('connect', () => finish({ localAddress: stripIpv4Mapped(socket.localAddress ?? '') || null }));
    socket.on('error', ({ message }) => finish({ localAddress: null, error: message }));
  })
    .catch(({ message }: Error) => ({ localAddress: null, error: message }))
    .then((outcome): LocalAddressProbe => ({ ...outcome, elapsedMs: clock.now() - startedAt }));
}

/** From a real connection: while the terminal's own adapter is down, the routing table names the internet adapter. */
export async function resolveEventHostIp(context: Surroundings, ip: string, port: number): Promise<EventHostIpResult> {
  const { localAddress, error } = await probeLocalAddress(context, ip, port);
  if (!localAddress)
    return {
      ok: false,
      code: 'DEVICE_OFFLINE',
      message: `No se pudo contactar al terminal en ${ip}:${port} (${error || 'sin respuesta'}); no se configuró el host de eventos.`,
    };
  if (!isLocalAddress(context.host, localAddress))
    return {
      ok: false,
      code: 'EVENT_HOST_ERROR',
      message: `La IP local resuelta (${localAddress}) no pertenece a este equipo; no se configuró el host de eventos del terminal.`,
    };
  return { ok: true, ip: localAddress };
}
