/** Offered when a new terminal's address request never arrived, which points at the Windows Firewall. */
import { useAction } from '@/common/async/use-action';
import { answerOf, messageOf } from '../public/bridge-answer';

export interface FirewallRepair {
  ok: boolean;
  /**
   * Shown to the user as it is. A cancelled and a failed repair both have `ok` false and differ
   * only here.
   */
  mensaje: string;
}

async function repairFirewall(): Promise<FirewallRepair> {
  const runElevated = window.api?.system.runElevated;
  if (!runElevated) return { ok: false, mensaje: 'Sólo se puede reparar desde la aplicación de escritorio.' };
  const answer = await answerOf(() => runElevated({ action: 'repair-firewall' }), {
    log: '[useFirewallRepair] error:',
  });
  // Tested before `ok`, so that a declined prompt gets its own text and not the general failure.
  if (answer.success && answer.data.cancelled)
    return { ok: false, mensaje: 'Se canceló el permiso de administrador: el firewall no se modificó.' };
  if (answer.success && answer.data.ok)
    return { ok: true, mensaje: 'Firewall reparado. Vuelve a intentar darle dirección al terminal.' };
  // Reached by a failed call and also by a call that succeeded but reports `ok` false.
  return { ok: false, mensaje: messageOf(answer) || 'No se pudo reparar el firewall.' };
}

/**
 * The wrapper takes no argument, so a click event can't slip in as the action's input.
 */
export function useFirewallRepair() {
  const { mutateAsync, isPending } = useAction<void, FirewallRepair>(repairFirewall);
  return { reparar: () => mutateAsync(), reparando: isPending };
}
