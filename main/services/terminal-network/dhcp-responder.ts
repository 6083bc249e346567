/** Lends one address to one terminal, for two minutes at most, on a cable where nobody else hands out addresses. */
import { errorText } from '@main/bridge/envelope';
import type { DhcpLeaseState, HostNic } from '@main/bridge/types/terminal-network.types';
import type { AccessContext } from '../access/access-context';
import { BOOTREQUEST, buildDhcpReply, DHCP_MESSAGE, parseDhcpPacket, type DhcpFrame } from './dhcp-frames';
import { normalizeMac } from './mac-address';
import { DEFAULT_MASK, sameSlash24 } from './nic-rules';

const DHCP_SERVER_PORT = 67;
const DHCP_CLIENT_PORT = 68;
const DHCP_BROADCAST = '255.255.255.255';
const DHCP_LEASE_SECONDS = 3600;
const DHCP_MAX_LIFETIME_MS = 120_000;

export interface DhcpResponderOptions {
  targetMac?: string;
  /** Without a `targetMac`, serve whoever asks first. */
  allowMacDiscovery?: boolean;
  offerIp: string;
  /** The dedicated adapter's own address. */
  serverIp: string;
  subnetMask?: string;
  leaseSeconds?: number;
  maxLifetimeMs?: number;
}

export interface DhcpResponderRun {
  done: Promise<DhcpLeaseState>;
  stop(): void;
}

/** Why the responder must not run: a second DHCP server would break the gym's own network. Ask before each run. */
export function dhcpServerRefusal(run: { serverIp: string; offerIp: string; localNics: readonly HostNic[] }) {
  const { serverIp, offerIp, localNics } = run;
  const nic = localNics.find(({ ipAddress }) => ipAddress === serverIp);
  if (!nic) return `${serverIp} no es una dirección de esta computadora`;
  if (nic.hasDefaultGateway)
    return `${serverIp} es la tarjeta con salida a internet; el responder solo puede correr en la tarjeta dedicada al terminal`;
  if (!sameSlash24(offerIp, serverIp)) return `la dirección ofrecida (${offerIp}) no está en la red de ${serverIp}`;
  if (offerIp === serverIp) return 'la dirección ofrecida no puede ser la de esta computadora';
  return null;
}

export function runDhcpResponder(
  { host, clock, auditLog }: Pick<AccessContext, 'host' | 'clock' | 'auditLog'>,
  options: DhcpResponderOptions,
): DhcpResponderRun {
  const { targetMac, offerIp, serverIp } = options;
  const {
    subnetMask = DEFAULT_MASK,
    leaseSeconds = DHCP_LEASE_SECONDS,
    maxLifetimeMs = DHCP_MAX_LIFETIME_MS,
  } = options;
  const state: DhcpLeaseState = {
    leased: false,
    discoversSeen: 0,
    requestsSeen: 0,
    foreignFramesIgnored: 0,
    warnings: [],
    ...(targetMac && { servedMac: targetMac }),
  };
  const warn = (text: string) => void state.warnings.push(text);
  if (!targetMac && !options.allowMacDiscovery) {
    warn('no se indicó la MAC del terminal y no se permitió descubrirla');
    return { done: Promise.resolve(state), stop() {} };
  }

  let deliver: ((state: DhcpLeaseState) => void) | null;
  const done = new Promise<DhcpLeaseState>((resolve) => (deliver = resolve));
  const socket = host.openUdp();
  const cancelLifetime = clock.after(maxLifetimeMs, () => {
    warn('se agotó el tiempo máximo del responder');
    stop();
  });

  function stop(): void {
    if (!deliver) return;
    cancelLifetime();
    socket.close();
    const { ackAt: _, servedMac = null, ...seen } = state;
    auditLog('DHCP_BOOTSTRAP_STOPPED', { targetMac: targetMac ?? null, servedMac, ...seen });
    deliver(state);
    deliver = null;
  }

  function reply(kind: 'OFFER' | 'ACK', request: DhcpFrame): void {
    const warnOf = (error: unknown) => warn(`envío ${kind}: ${errorText(error)}`);
    try {
      const spec = { ...request, messageType: DHCP_MESSAGE[kind], offerIp, serverIp, subnetMask, leaseSeconds };
      socket.send(buildDhcpReply(spec), DHCP_CLIENT_PORT, DHCP_BROADCAST, (error) => error && warnOf(error));
    } catch (error) {
      warnOf(error);
    }
  }

  function serve(frame: DhcpFrame): void {
    if (!state.servedMac) {
      state.servedMac = frame.clientMac;
      auditLog('DHCP_BOOTSTRAP_MAC_ADOPTED', { mac: frame.clientMac, offerIp });
    }
    if (frame.clientMac !== normalizeMac(state.servedMac)) {
      state.foreignFramesIgnored++;
    } else if (frame.messageType === DHCP_MESSAGE.DISCOVER) {
      state.discoversSeen++;
      reply('OFFER', frame);
    } else if (frame.messageType === DHCP_MESSAGE.REQUEST) {
      state.requestsSeen++;
      if (frame.requestedIp && frame.requestedIp !== offerIp)
        return warn(`el terminal pidió ${frame.requestedIp} en vez de ${offerIp}`);
      reply('ACK', frame);
      state.leased = true;
      state.ackAt = new Date(clock.now()).toISOString();
    }
  }

  socket.on('message', (data) => {
    const frame = parseDhcpPacket(data);
    if (frame?.op === BOOTREQUEST) serve(frame);
  });
  socket.on('error', ({ code, message }) => {
    warn(code === 'EADDRINUSE' ? 'el puerto DHCP (67) está ocupado por otro servicio de Windows' : message);
    stop();
  });
  // Bound to one address, so that Windows hands over only that adapter's broadcasts and sends the replies there.
  socket.bind(DHCP_SERVER_PORT, serverIp, () => {
    try {
      socket.setBroadcast(true);
    } catch (error) {
      warn(`no se pudo habilitar broadcast: ${errorText(error)}`);
    }
    auditLog('DHCP_BOOTSTRAP_STARTED', {
      targetMac: targetMac ?? '(se descubrirá del primer DISCOVER)',
      offerIp,
      serverIp,
      leaseSeconds,
      maxLifetimeMs,
    });
  });
  return { done, stop };
}
