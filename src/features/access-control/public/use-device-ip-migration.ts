/** Moves a terminal to a free address on this computer's network: proposes, checks, runs and explains a failure. */
import { useEffect, useRef, useState } from 'react';
import { onBridgeEvent } from '@/common/bridge-events';
import { toast } from '@/common/ui/feedback/toast';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { errorMessageOr } from '@main/bridge/envelope';
import type { HostNic } from '@main/bridge/types/terminal-network.types';
import type { TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import {
  applyMoveProgress,
  ipMigrationSteps,
  leftoverAddressNotice,
  type MigrationStep,
} from '../migration/migration-progress';
import {
  type MigrationProposal,
  type ProposalPatch,
  proposeMigration,
  validateMigrationProposal,
} from '../migration/migration-proposal';
import { type MigrationErrorInfo, moveErrorExplanation } from '../migration/move-error-explanation';
import { findFreeIp, type MigrationContext, prepareMigration } from '../migration/prepare-migration';
import { answerOf } from './bridge-answer';

/**
 * A registered terminal, whose new address is saved, or one that is only known by its credentials. The first has a
 * `currentIp` if it was heard elsewhere than its record says.
 */
type MigrationTarget =
  | { deviceId: string; currentIp?: string; acknowledgedConnectionMode?: 'lan' }
  | { credentials: TerminalCredentials };

type Stage =
  | { phase: 'preparing' | 'proposal' }
  | { phase: 'running'; steps: readonly MigrationStep[] }
  | { phase: 'success'; newIp: string }
  | { phase: 'error'; errorInfo: MigrationErrorInfo };

const HOW_TO_REMOVE_IT =
  'Acepta el permiso la próxima vez que abras el programa, o pulsa «Restaurar» en esa tarjeta en Configuración → Control de Acceso → Red de esta computadora.';

/** Prepares once, on mount: each migration gets a component of its own. */
export function useDeviceIpMigration(context: MigrationContext) {
  const { currentIp, port, deviceIps = [] } = context;
  const [stage, setStage] = useState<Stage>({ phase: 'preparing' });
  const [nics, setNics] = useState<readonly HostNic[]>([]);
  const [proposal, setProposal] = useState<MigrationProposal | null>(null);
  const [suggesting, setSuggesting] = useState(false);
  const isRunning = useRef(false);

  const fail = (code: string, message: string) =>
    setStage({ phase: 'error', errorInfo: moveErrorExplanation(code, message) });

  const prepare = useStableCallback(async () => {
    try {
      const prepared = await prepareMigration(context);
      setNics(prepared.nics);
      setProposal(prepared.proposal);
      setStage({ phase: 'proposal' });
    } catch (error) {
      fail('PREPARE_ERROR', errorMessageOr(error, '') || 'No se pudo leer la red de esta computadora.');
    }
  });
  useEffect(() => void prepare(), [prepare]);

  function updateProposal({ interfaceAlias: preferredAlias, ...fields }: ProposalPatch) {
    setProposal((current) => {
      if (!current) return null;
      if (!preferredAlias || preferredAlias === current.nic?.interfaceAlias) return { ...current, ...fields };
      return proposeMigration({ nics, preferredAlias, currentIp, freeIp: null, reachable: !current.needsTempAccess });
    });
  }

  async function suggestAnotherIp() {
    if (!proposal?.nic) return;
    const { nic, subnetMask, ipAddress } = proposal;
    setSuggesting(true);
    const freeIp = await findFreeIp(nic.ipAddress, subnetMask, [currentIp, ipAddress, ...deviceIps]);
    // It is of no use on another adapter that was chosen meanwhile.
    if (freeIp) setProposal((current) => (current?.nic === nic ? { ...current, ipAddress: freeIp } : current));
    setSuggesting(false);
  }

  /** Resolves to the new address, or to null when the terminal didn't get it. */
  async function run(target: MigrationTarget): Promise<string | null> {
    if (!proposal || isRunning.current) return null;
    const fault = validateMigrationProposal(proposal, deviceIps, currentIp);
    if (fault) {
      fail('VALIDATION_ERROR', fault);
      return null;
    }

    const { nic, ipAddress, subnetMask, gateway, needsTempAccess, tempIp } = proposal;
    const requestId = crypto.randomUUID();
    let steps: readonly MigrationStep[] = ipMigrationSteps({ needsTempAccess, willPersist: 'deviceId' in target });
    isRunning.current = true;
    setStage({ phase: 'running', steps });
    const stopListening = onBridgeEvent('db:access-control:move-progress', (push) => {
      if (push.requestId && push.requestId !== requestId) return;
      steps = applyMoveProgress(steps, push);
      setStage({ phase: 'running', steps });
    });
    const answer = await answerOf(
      () =>
        window.api!.accessControl.moveDeviceNetwork({
          ...('deviceId' in target ? target : { ...target, currentIp }),
          requestId,
          port,
          target: { ipAddress: ipAddress.trim(), subnetMask: subnetMask.trim(), gateway },
          tempAccess: nic && tempIp ? { interfaceAlias: nic.interfaceAlias, tempIp } : undefined,
        }),
      { log: '[useDeviceIpMigration] moveDeviceNetwork:', code: 'MOVE_ERROR', keepsReason: true },
    );
    stopListening();
    isRunning.current = false;
    const leftover = leftoverAddressNotice(steps, nic?.interfaceAlias ?? '');
    if (leftover) toast.warning(leftover, { description: HOW_TO_REMOVE_IT, duration: Infinity });

    if (!answer.success) {
      fail(answer.error.code, answer.error.message);
      return null;
    }
    setStage({ phase: 'success', newIp: answer.data.newIp });
    return answer.data.newIp;
  }

  /** After a failed preparation there is no proposal to go back to, so it prepares again. */
  function backToProposal() {
    setStage({ phase: proposal ? 'proposal' : 'preparing' });
    if (!proposal) void prepare();
  }

  return { ...stage, nics, proposal, suggesting, updateProposal, suggestAnotherIp, run, backToProposal };
}

/** The label of the button that calls `backToProposal`, for the failures that it can mend. */
export const retryLabelOf = ({ recovery }: MigrationErrorInfo) =>
  recovery.startsWith('retry') ? 'Reintentar' : recovery === 'fix-proposal' ? 'Corregir datos' : null;

/** The terminal may be at another address than the one that is known. */
export const offersSearch = ({ recovery }: MigrationErrorInfo) => recovery.endsWith('discover');
