/** Says that people with the right to enter are refused at the turnstile, because the terminal has no room for them. */
import { useTodayDateString } from '@/common/clock/use-today';
import { isStaffSql } from '@/common/people/user-columns';
import { useRecord } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import { countOf } from '@/common/text/counts';
import { Alert } from '@/common/ui/feedback/alert';
import { useTerminalRetention } from '@/features/access-control/public/use-terminal-retention';

/** Members whose membership is valid today, and active staff. */
function useTerminalFullCount(): number {
  const { gymId, branchId } = useGymContext();
  const today = useTodayDateString();
  // The values must follow the order of the question marks: gym, then branch if there is one, then
  // today. Without a branch both its condition and its value drop out together. Ten characters of
  // the expiry leave the bare date, so a membership that expires today still counts. The unary
  // plus keeps SQLite from choosing an index on deleted_at. Without a gym the query doesn't run.
  const { data } = useRecord<{ total: number }>(
    ['terminalFullCount', gymId, branchId, today],
    `SELECT COUNT(*) AS total FROM members m
     WHERE m.access_control_reason_code = 'DEVICE_FULL' AND m.gym_id = ? AND +m.deleted_at IS NULL
       ${branchId ? 'AND m.preferred_branch_id = ?' : ''}
       AND ((m.status = 'ACTIVE' AND m.membership_status = 'ACTIVE' AND substr(m.membership_expiration_date, 1, 10) >= ?)
         OR ${isStaffSql('m')})`,
    [gymId, ...(branchId ? [branchId] : []), today],
    { enabled: gymId !== null },
  );
  // No data yet counts as zero, so the banner doesn't flash up while the count is being read.
  return data?.total ?? 0;
}

export function TerminalFullBanner() {
  const total = useTerminalFullCount();
  return total > 0 && <Banner total={total} />;
}

/**
 * Separate from its parent so that the retention setting is read only when there is something to
 * warn about.
 */
function Banner({ total }: { total: number }) {
  const { dias } = useTerminalRetention();
  return (
    <Alert kind="warning" title={`Terminal lleno: ${countOf(total, 'socio vigente', 'socios vigentes')} sin registrar`}>
      <p>
        No cupieron en el terminal de acceso y no había socios vencidos hace más de {dias} días que sacar para hacerles
        sitio. Mientras tanto, pueden entrar con «Dar acceso».
      </p>
      <p>
        En Socios, al pasar el mouse por su estado de control de acceso se ve el motivo. Si pasa seguido, el gimnasio
        necesita un terminal de más capacidad.
      </p>
    </Alert>
  );
}
