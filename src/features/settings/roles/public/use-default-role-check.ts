/** The default-role rule at the moment of saving a form that makes somebody staff. */
import { pause } from '@/common/async/pause';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { type RolPorOmision, sinRolElegido, vinculoSinRolAviso } from './default-role';

const LONGEST_WAIT_MS = 5000;
const STEP_MS = 50;

const UNKNOWN = 'No se pudo comprobar qué rol recibiría esta cuenta. Vuelve a intentarlo.';

export interface DefaultRoleVerdict {
  /** Why the person can't be saved. */
  refusal: string | null;
  /** To show once they are saved: a linked member stays without the role. */
  notice: ReturnType<typeof vinculoSinRolAviso> | null;
}

/**
 * Waits for the rule while it loads, which must not count as allowed. `refusal` is for a rule that gives no reason.
 * Give the linked account and its role summary, or neither for a new person.
 */
export function useDefaultRoleCheck(rule: RolPorOmision, refusal: string) {
  const latest = useLatestRef(rule);
  return async (userId: string | null, rolDeLaCuenta: string | null | undefined): Promise<DefaultRoleVerdict> => {
    for (let waited = 0; latest.current.cargando && waited < LONGEST_WAIT_MS; waited += STEP_MS) await pause(STEP_MS);
    const { cargando, puedeAsignar, motivo } = latest.current;
    const isWithoutRole = sinRolElegido(userId, rolDeLaCuenta);
    if (cargando) return { refusal: isWithoutRole ? UNKNOWN : null, notice: null };
    if (puedeAsignar) return { refusal: null, notice: null };
    if (isWithoutRole) return { refusal: motivo ?? refusal, notice: null };
    return { refusal: null, notice: rolDeLaCuenta === 'solo_socio' ? vinculoSinRolAviso(latest.current) : null };
  };
}
