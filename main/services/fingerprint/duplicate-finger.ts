/** Tells the operator whose finger a terminal refused as already stored. */
import type { ReplicaAccess } from '../access/access-context';

const HOLDER_SQL = `
  SELECT u.name, u.last_name, m.member_number
  FROM members m LEFT JOIN USERS u ON u.id = m.user_id AND u.deleted_at IS NULL
  WHERE m.device_employee_no = ? AND m.deleted_at IS NULL LIMIT 1`;

interface HolderRow {
  name: string | null;
  last_name: string | null;
  member_number: string | number | null;
}

async function duplicateHolderName(replica: ReplicaAccess, employeeNo: string): Promise<string | null> {
  const row = await replica.getOptional<HolderRow>(HOLDER_SQL, [employeeNo]).catch(() => null);
  const name = [row?.name, row?.last_name].filter(Boolean).join(' ');
  if (!row?.member_number) return name || null;
  return name ? `${name} (socio ${row.member_number})` : `el socio ${row.member_number}`;
}

export async function fingerprintDuplicateMessage(
  replica: ReplicaAccess,
  terminalName: string,
  holderNo: string | null,
): Promise<string> {
  const holder = holderNo
    ? ((await duplicateHolderName(replica, holderNo)) ?? `otra persona (número ${holderNo} en el terminal)`)
    : 'otra persona';
  return `Esta huella ya está registrada en «${terminalName}» para ${holder}. Captura otro dedo. Si es la misma persona, revisa en Socios si está registrada dos veces.`;
}
