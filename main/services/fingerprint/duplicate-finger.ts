/** Tells the operator whose finger a terminal refused as already stored. */
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { ReplicaAccess } from '../access/access-context';
import { findMemberByEmployeeNo, type NumberHolders } from '../door/access-member';

/**
 * Null when the lookup fails or yields neither a name nor a number. Name and number give 'Ana Soto
 * (socio QRO-1)', a number alone 'el socio QRO-1'.
 */
async function duplicateHolderName(
  replica: ReplicaAccess,
  memberAccess: NumberHolders,
  employeeNo: string,
  terminal: Pick<AccessControlDevice, 'id' | 'branchId'>,
): Promise<string | null> {
  // A failed lookup must not replace the refusal the operator needs to read, so it counts as
  // nobody found.
  const holder = await findMemberByEmployeeNo(replica, memberAccess, employeeNo, terminal).catch(() => null);
  const name = holder?.fullName;
  // `||` and not `??`: an empty name has to become null for the caller's fallback to apply.
  if (!holder?.memberNumber) return name || null;
  return name ? `${name} (socio ${holder.memberNumber})` : `el socio ${holder.memberNumber}`;
}

export async function fingerprintDuplicateMessage(
  replica: ReplicaAccess,
  memberAccess: NumberHolders,
  terminal: Pick<AccessControlDevice, 'id' | 'name' | 'branchId'>,
  holderNo: string | null,
): Promise<string> {
  // Without a number this is just 'otra persona'. Number 1001 with no known holder becomes 'otra
  // persona (número 1001 en el terminal)', which can be looked up on the terminal.
  const holder = holderNo
    ? ((await duplicateHolderName(replica, memberAccess, holderNo, terminal)) ??
      `otra persona (número ${holderNo} en el terminal)`)
    : 'otra persona';
  return `Esta huella ya está registrada en «${terminal.name}» para ${holder}. Captura otro dedo. Si es la misma persona, revisa en Socios si está registrada dos veces.`;
}
