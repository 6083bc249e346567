/** Moves a terminal to another address, from a temporary address of this computer when it is out of reach. */
import { NEVER_ACTIVATED } from '@/common/rules/access/never-activated';
import { isUsableMask, isValidIpv4 } from '@/common/text/ipv4';
import {
  errorMessageOr,
  errorResult,
  notFoundResult,
  okResult,
  type FailureEnvelope,
  type ResultEnvelope,
} from '@main/bridge/envelope';
import type {
  MoveDeviceNetworkRequest,
  MoveDeviceNetworkResult,
  MoveErrorCode,
  MoveStep,
} from '@main/bridge/types/terminal-network.types';
import { requiresLanAcknowledgement } from '@main/shell/network/connection-mode';
import type { AccessContext } from '../access/access-context';
import type { ElevationService } from '../elevation/elevation.service';
import { IsapiError } from '../isapi/isapi-errors';
import { DEFAULT_TERMINAL_PORT } from '../terminals/terminal-registry';
import { isAddressInUse } from './free-address';
import type { HostProfile } from './host-profile';
import { isNeverActivated } from './sadp';
import type { SentAddresses } from './sent-address';
import { createTempAddress, type TempAddress } from './temp-address';
import type { TerminalClients, TerminalEndpoint } from './terminal-clients';

const REPROBE_ATTEMPTS = 6;
const REPROBE_GAP_MS = 2500;

type Refusal = FailureEnvelope<never>;
type Answer = ResultEnvelope<MoveDeviceNetworkResult, never>;

/** A request that has passed its checks. */
interface Move extends Pick<MoveDeviceNetworkRequest, 'deviceId' | 'tempAccess'> {
  from: TerminalEndpoint;
  target: { ipAddress: string; subnetMask: string; gateway?: string };
  report(step: MoveStep, ok: boolean, detail?: string): void;
}

const refusal = (code: MoveErrorCode, message: string): Refusal => errorResult(code, message);
const textOf = (error: unknown) => errorMessageOr(error, '') || 'Move failed';

function invalidAddress({ target, tempAccess }: MoveDeviceNetworkRequest): string | null {
  if (!isValidIpv4(target?.ipAddress) || !isUsableMask(target.subnetMask)) return 'IP o máscara de destino inválidas';
  if (target.gateway && !isValidIpv4(target.gateway)) return 'Gateway inválido';
  if (tempAccess && !isValidIpv4(tempAccess.tempIp)) return 'IP temporal inválida';
  return null;
}

export function createTerminalMove(
  context: AccessContext,
  { registry, endpointOf, clientAt }: TerminalClients,
  { isTerminalAt, noteSentAddress, followTerminal }: SentAddresses,
  profile: HostProfile,
  elevation: ElevationService,
) {
  const { clock, broadcastToWindows } = context;
  const addTempIp = createTempAddress(profile, elevation);

  async function presentEndpoint(request: MoveDeviceNetworkRequest): Promise<TerminalEndpoint | Refusal> {
    const { deviceId, currentIp, credentials, port } = request;
    if (!deviceId)
      return currentIp && credentials
        ? { ip: currentIp, port: port || DEFAULT_TERMINAL_PORT, credentials }
        : refusal('VALIDATION_ERROR', 'Faltan la IP actual o las credenciales del terminal');
    const registered = await registry.getById(deviceId);
    // An earlier move may have ended there after all.
    const hasMoved = registered?.sentTo && (await followTerminal(registered));
    const record = hasMoved ? await registry.getById(deviceId) : registered;
    if (!record) return notFoundResult('Device', deviceId);
    if (
      requiresLanAcknowledgement({
        deviceMode: record.connectionMode,
        acknowledged: request.acknowledgedConnectionMode,
      })
    )
      return refusal(
        'MOVE_BLOCKED_DIRECT_LINK',
        'Este terminal está registrado con cable directo a esta computadora. Migrar su IP por ese cable lo dejaría inalcanzable. Si ya lo conectaste a la red del gimnasio, confírmalo antes de migrar.',
      );
    // A search may have heard it at another address than its record has.
    const heardAt = !hasMoved && currentIp;
    return { ...(await endpointOf(record)), ...(heardAt && { ip: heardAt }), ...(port && { port }) };
  }

  async function check(request: MoveDeviceNetworkRequest): Promise<Move | Refusal> {
    const from = await presentEndpoint(request);
    if ('error' in from) return from;
    const invalid = invalidAddress(request);
    if (invalid) return refusal('VALIDATION_ERROR', invalid);

    const { requestId, deviceId, target, tempAccess } = request;
    const ipAddress = target.ipAddress.trim();
    if ((await profile.hostNetworkProfile()).nics.some((nic) => nic.ipAddress === ipAddress))
      return refusal('MOVE_TARGET_IN_USE', `${ipAddress} es la IP de esta computadora. Elige otra.`);
    if ((await registry.list()).some((other) => other.id !== deviceId && other.ipAddress === ipAddress))
      return refusal('MOVE_TARGET_IN_USE', `${ipAddress} ya está asignada a otro terminal registrado.`);
    if (ipAddress !== from.ip && (await isAddressInUse(context, ipAddress)))
      return refusal('MOVE_TARGET_IN_USE', `Otro equipo de la red ya usa ${ipAddress}. Elige otra.`);
    return {
      from,
      deviceId,
      tempAccess,
      target: { ipAddress, subnetMask: target.subnetMask.trim(), gateway: target.gateway?.trim() },
      report: (step, ok, detail) =>
        broadcastToWindows('db:access-control:move-progress', { requestId, step, ok, detail }),
    };
  }

  async function serialNumberOf(client: ReturnType<typeof clientAt>): Promise<string | undefined> {
    const answer = await client.getDeviceInfo();
    if (!answer.success) throw new IsapiError(answer.error.code, answer.error.message);
    return answer.deviceInfo?.serialNumber;
  }

  async function answersAtTarget({ from, target, report }: Move, serialNumber?: string): Promise<boolean> {
    for (let attempt = 1; attempt <= REPROBE_ATTEMPTS; attempt++) {
      await clock.sleep(REPROBE_GAP_MS);
      const isThere = await isTerminalAt(target.ipAddress, from, serialNumber);
      report('reprobe', isThere, `intento ${attempt}/${REPROBE_ATTEMPTS}`);
      if (isThere) return true;
    }
    return false;
  }

  async function moveTerminal(move: Move): Promise<Answer> {
    const { deviceId, from, report } = move;
    const newIp = move.target.ipAddress;
    const client = clientAt(from);
    const serialNumber = await serialNumberOf(client);
    if (deviceId && serialNumber)
      await noteSentAddress(deviceId, { ipAddress: newIp, serialNumber, connectionMode: 'lan' });
    await client.setNetworkConfig(move.target);
    report('set-network', true, `→ ${newIp}`);
    if (!(await answersAtTarget(move, serialNumber))) {
      if (await isTerminalAt(from.ip, from, serialNumber))
        return refusal('MOVE_ERROR', `El terminal no tomó la IP nueva: sigue respondiendo en ${from.ip}.`);
      return refusal(
        'MOVE_REPROBE_FAILED',
        `El terminal no respondió en la IP nueva (${newIp}). Revisa la subred de destino.`,
      );
    }
    if (!deviceId) return okResult({ newIp, persisted: false });

    const now = new Date(clock.now()).toISOString();
    try {
      // It has just answered through the network, whatever its record said.
      await registry.update(deviceId, {
        ipAddress: newIp,
        connectionMode: 'lan',
        lastConnectedAt: now,
        updatedAt: now,
      });
    } catch (error) {
      report('persist', false, textOf(error));
      return refusal(
        'MOVE_PERSIST_FAILED',
        `El terminal quedó en ${newIp}, pero no se pudo guardar la IP nueva. Edita el dispositivo y escribe ${newIp} manualmente.`,
      );
    }
    report('persist', true, newIp);
    return okResult({ newIp, persisted: true });
  }

  async function run(move: Move): Promise<Answer> {
    const { tempAccess, report } = move;
    let temp: TempAddress | undefined;
    try {
      if (tempAccess) {
        temp = await addTempIp(tempAccess.interfaceAlias, tempAccess.tempIp.trim());
        if (!temp.ok) {
          report('temp-ip', false, temp.message);
          return refusal('MOVE_TEMP_IP_FAILED', temp.message);
        }
        report('temp-ip', true);
      }
      return await moveTerminal(move);
    } catch (error) {
      report('error', false, textOf(error));
      if (!textOf(error).includes('INVALID_CREDENTIALS')) return refusal('MOVE_ERROR', textOf(error));
      return (await isNeverActivated(context, move.from.ip))
        ? refusal('MOVE_NOT_ACTIVATED', NEVER_ACTIVATED)
        : refusal('MOVE_AUTH_FAILED', 'El terminal rechazó las credenciales. Verifica usuario y contraseña.');
    } finally {
      if (temp?.ok) {
        const { ok, message } = await temp.remove();
        report('cleanup-temp-ip', ok, message);
      }
    }
  }

  return async function moveDeviceNetwork(request: MoveDeviceNetworkRequest): Promise<Answer> {
    const move = await check(request).catch((error) => refusal('MOVE_ERROR', textOf(error)));
    return 'error' in move ? move : run(move);
  };
}
