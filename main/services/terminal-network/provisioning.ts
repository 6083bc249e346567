/** Gives a terminal a permanent address: finds it, lends it an address when it has none, and fixes that address in it. */
import { FACTORY_TERMINAL_ADDRESS } from '@/common/rules/access/factory-address';
import { NEVER_ACTIVATED } from '@/common/rules/access/never-activated';
import { isUsableMask } from '@/common/text/ipv4';
import type { ProvisionResult, SadpDevice } from '@main/bridge/types/terminal-network.types';
import type { AccessContext } from '../access/access-context';
import { type AccessControlDevice, DEFAULT_TERMINAL_PORT } from '../terminals/terminal-registry';
import type { CableSearch } from './cable-search';
import { dhcpServerRefusal, runDhcpResponder } from './dhcp-responder';
import { isAddressInUse } from './free-address';
import type { HostProfile } from './host-profile';
import { normalizeMac } from './mac-address';
import { DEFAULT_MASK, lacksAdapterDetails, sameSlash24, UNREAD_ADAPTERS } from './nic-rules';
import { runSadpProbe, sourceAddressOf } from './sadp';
import type { SentAddresses } from './sent-address';
import { createStaticStep, type StaticStep } from './static-address';
import type { TerminalClients, TerminalEndpoint } from './terminal-clients';
import type { TerminalNetwork } from './terminal-network';

const PROVISION_PROBE_TIMEOUT_MS = 2500;
const PROVISION_PROBE_GAP_MS = 2000;
const PROVISION_WAIT_MS = 60_000;

const NO_REQUEST_SEEN =
  'No llegó ninguna petición de dirección. Puede ser el Firewall de Windows bloqueando el puerto DHCP: pulsa «Reparar firewall» (pide permiso de administrador) y vuelve a intentar.';
const OTHER_ASKED =
  'Por ese cable pidió dirección otro equipo, no el terminal registrado. Si cambiaste el terminal, elimina este y agrega el nuevo con el asistente de configuración.';
const LEASE_NOT_TAKEN = 'Se le entregó una dirección al terminal pero no la aplicó. Reinícialo y vuelve a intentar.';

type Terminal = Omit<StaticStep, 'wasReachable'>;

interface LeaseOptions {
  subnetMask?: string;
  knownMac?: string;
  /** The terminal uses this address already, but its web server doesn't answer. */
  isOwnAddress?: boolean;
}

function findTerminal(answers: SadpDevice[], targetIp: string, knownMac?: string): SadpDevice | undefined {
  if (knownMac) return answers.find(({ mac }) => mac === knownMac);
  const atTarget = answers.filter(({ ipAddress }) => ipAddress === targetIp);
  return [atTarget, answers].find((candidates) => candidates.length === 1)?.[0];
}

/** A terminal without an address may report the mask 0.0.0.0, which no lease can carry. */
const maskToLend = ({ subnetMask }: SadpDevice) => (isUsableMask(subnetMask) ? subnetMask : DEFAULT_MASK);

export function createProvisioning(
  context: AccessContext,
  clients: TerminalClients,
  sentAddresses: SentAddresses,
  { hostNetworkProfile }: HostProfile,
  searchCable: CableSearch,
): TerminalNetwork['provisionTerminalAddress'] {
  const { clock, auditLog } = context;
  const convertToStaticAndVerify = createStaticStep(context, clients, sentAddresses);

  const probeAt = ({ ip, port, credentials }: TerminalEndpoint) =>
    clients.probe(ip, { port, credentials, timeoutMs: PROVISION_PROBE_TIMEOUT_MS });
  const isIsapiAt = async (endpoint: TerminalEndpoint) => (await probeAt(endpoint)).isIsapiDevice;

  async function waitForTerminal(endpoint: TerminalEndpoint): Promise<boolean> {
    const deadline = clock.now() + PROVISION_WAIT_MS;
    while (clock.now() < deadline) {
      await clock.sleep(PROVISION_PROBE_GAP_MS);
      if (await isIsapiAt(endpoint)) return true;
    }
    return false;
  }

  /** The address of the adapter on which it is safe to offer this one, or the reason why there is none. */
  async function dedicatedAddressFor(offerIp: string): Promise<{ serverIp: string } | { refusal: string }> {
    const unsafe = (reason: string) => ({ refusal: `No se puede entregar una dirección de forma segura: ${reason}.` });
    const { nics } = await hostNetworkProfile(true);
    if (lacksAdapterDetails(nics)) return unsafe(UNREAD_ADAPTERS);
    const prepared = nics.find(
      (nic) => !nic.hasDefaultGateway && !nic.isVirtual && sameSlash24(nic.ipAddress, offerIp),
    );
    if (!prepared)
      return {
        refusal: `No hay un puerto de red preparado en la red de ${offerIp}. Prepara el puerto dedicado al terminal antes de continuar.`,
      };
    const reason = dhcpServerRefusal({ serverIp: prepared.ipAddress, offerIp, localNics: nics });
    return reason ? unsafe(reason) : { serverIp: prepared.ipAddress };
  }

  async function dhcpBootstrap(
    terminal: Terminal,
    { subnetMask = DEFAULT_MASK, knownMac, isOwnAddress = false }: LeaseOptions,
  ): Promise<ProvisionResult> {
    const refused = (message: string): ProvisionResult => ({
      outcome: 'bootstrap-refused',
      message,
      macAddress: knownMac,
    });
    const adapter = await dedicatedAddressFor(terminal.ip);
    if ('refusal' in adapter) return refused(adapter.refusal);
    if (!isOwnAddress && (await isAddressInUse(context, terminal.ip)))
      return refused(`Otro equipo ya usa la dirección ${terminal.ip} en ese cable. Desconéctalo y vuelve a intentar.`);

    const responder = runDhcpResponder(context, {
      serverIp: adapter.serverIp,
      offerIp: terminal.ip,
      subnetMask,
      targetMac: knownMac,
      // Safe on an adapter without a gateway: its cable has one device at the other end.
      allowMacDiscovery: !knownMac,
    });
    let result: ProvisionResult | undefined;
    try {
      if (await waitForTerminal(terminal))
        result = await convertToStaticAndVerify({ ...terminal, wasReachable: false });
    } finally {
      responder.stop();
    }
    const lease = await responder.done;
    if (result) return { ...result, lease, macAddress: result.macAddress ?? lease.servedMac };
    const hasAsked = lease.discoversSeen > 0;
    const firewallSospechoso = !hasAsked && lease.foreignFramesIgnored === 0;
    const message = hasAsked ? LEASE_NOT_TAKEN : firewallSospechoso ? NO_REQUEST_SEEN : OTHER_ASKED;
    return { outcome: 'lease-not-applied', message, firewallSospechoso, lease, macAddress: lease.servedMac };
  }

  /** A record without a MAC takes a lone answer for its own terminal, and would store another's address and MAC. */
  async function withoutOtherTerminals(answers: SadpDevice[], deviceId: string): Promise<SadpDevice[]> {
    const others = (await clients.registry.list()).filter(({ id }) => id !== deviceId);
    const isOthers = ({ mac, ipAddress }: SadpDevice) =>
      others.some((other) =>
        other.macAddress ? normalizeMac(other.macAddress) === mac : other.ipAddress === ipAddress,
      );
    return answers.filter((answer) => !isOthers(answer));
  }

  /** The only terminal on the cable of a registered one, which isn't there. */
  async function findReplacement({ id, ipAddress }: AccessControlDevice): Promise<SadpDevice | undefined> {
    const adapter = await dedicatedAddressFor(ipAddress);
    if ('refusal' in adapter) return undefined;
    const { devices } = await searchCable(adapter.serverIp);
    const [only, ...others] = await withoutOtherTerminals(devices, id);
    return others.length === 0 ? only : undefined;
  }

  return async (request = {}) => {
    const record = request.deviceId ? await clients.registry.getById(request.deviceId) : null;
    const target: Terminal = {
      deviceId: record?.id,
      ip: request.targetIp || record?.ipAddress || FACTORY_TERMINAL_ADDRESS,
      port: request.port || record?.port || DEFAULT_TERMINAL_PORT,
      credentials:
        request.credentials ?? (record ? await clients.credentialsOf(record) : { username: 'admin', password: '' }),
    };
    auditLog('TERMINAL_PROVISION_START', { deviceId: request.deviceId, targetIp: target.ip, port: target.port });

    const mac = request.replacementMac || record?.macAddress;
    const knownMac = mac ? normalizeMac(mac) : undefined;
    const { devices } = await runSadpProbe(context);
    const answers = record && !knownMac ? await withoutOtherTerminals(devices, record.id) : devices;
    const found = findTerminal(answers, target.ip, knownMac);
    if (!found) {
      const { isIsapiDevice, deviceInfo } = await probeAt(target);
      // One that takes the password at the registered address is the registered one, whatever its MAC.
      const other = record && knownMac && !deviceInfo ? await findReplacement(record) : undefined;
      if (other)
        return {
          outcome: 'other-terminal',
          message: `En ese cable no está el terminal registrado, sino otro (${other.model || 'Terminal Hikvision'} · ${other.mac}).`,
          otherTerminal: other,
        };
      return isIsapiDevice
        ? convertToStaticAndVerify({ ...target, wasReachable: true })
        : dhcpBootstrap(target, { knownMac });
    }
    if (!found.activated)
      return {
        outcome: 'not-activated',
        message: NEVER_ACTIVATED,
        macAddress: found.mac,
      };

    const source = sourceAddressOf(found);
    const terminal = { ...target, ip: source ?? target.ip, mac: found.mac };
    return source && (await isIsapiAt(terminal))
      ? convertToStaticAndVerify({ ...terminal, wasReachable: true })
      : dhcpBootstrap(terminal, { subnetMask: maskToLend(found), knownMac: found.mac, isOwnAddress: source !== null });
  };
}
