/** Puts an adapter back on automatic addressing, and undoes that. Windows asks for permission each time. */
import { useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { toast } from '@/common/ui/feedback/toast';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { answerOf, messageOf } from '../public/bridge-answer';

/**
 * Everything needed to set the fixed address again. It has no gateway, which is why the panel
 * announces that none will be restored.
 */
export interface UndoOffer {
  interfaceAlias: string;
  ipAddress: string;
  subnetMask: string;
}

type ElevatedAnswer = ResultEnvelope<{ ok: boolean; cancelled?: boolean; message: string }>;

const NOT_RESTORED = 'No se pudo restaurar la tarjeta de red';
const NOT_UNDONE = 'No se pudo reponer la IP fija';

/** A declined prompt is the user's decision, not an error. */
function report(answer: ElevatedAnswer, doneText: string, failedText: string) {
  // A failed envelope becomes null, so it passes both checks below and ends as an error. The
  // bridge's own message is preferred on success, with `doneText` for when it is empty.
  const result = answer.success ? answer.data : null;
  if (result?.ok) toast.success(result.message || doneText);
  else if (result?.cancelled) toast.info('Se canceló el permiso de administrador. No se cambió nada.');
  else toast.error(messageOf(answer) || failedText);
}

export function useNicRestore(reloadProfile: () => unknown) {
  const [offer, setOffer] = useState<UndoOffer | null>(null);

  const restoring = useAction(async (interfaceAlias: string) => {
    const answer = await answerOf(() => window.api!.accessControl.restoreNicDhcp(interfaceAlias), {
      log: '[NetworkRepairPanel] restore error:',
      message: NOT_RESTORED,
    });
    report(answer, `${interfaceAlias} restaurada a IP automática`, NOT_RESTORED);
    // Only the first removed address can be offered back. If the restore failed or removed
    // nothing, an earlier offer stays as it was.
    const removed = answer.success && answer.data.ok && answer.data.removed[0];
    if (removed) setOffer({ interfaceAlias, ipAddress: removed.ipAddress, subnetMask: removed.subnetMask });
    // Runs after failures too, and isn't awaited: the action doesn't wait for the new profile.
    void reloadProfile();
  });

  const undoing = useAction(async (address: UndoOffer) => {
    const answer = await answerOf(() => window.api!.accessControl.setNicStaticIp(address), {
      log: '[NetworkRepairPanel] undo error:',
      message: NOT_UNDONE,
    });
    report(answer, `${address.interfaceAlias} quedó como estaba`, NOT_UNDONE);
    // Compared by identity: the offer goes only if it is still the one just undone. A newer one,
    // or a failed undo, leaves it standing so it can be used again.
    if (answer.success && answer.data.ok) setOffer((current) => (current === address ? null : current));
    void reloadProfile();
  });

  return {
    restore: restoring.mutate,
    restoringAlias: restoring.isPending ? restoring.variables : undefined,
    offer,
    dropOffer: () => setOffer(null),
    undo: undoing.mutate,
    isUndoing: undoing.isPending,
  };
}
