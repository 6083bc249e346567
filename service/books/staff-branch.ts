/** The branch where somebody works decides where they sign in and which terminals admit them. */
import { UNCLOSED_SESSION_CLAUSE } from '@/common/rules/sales/unclosed-sessions';
import { members } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import type { RowOf } from '../core/rows';
import { accountRole } from '../core/staff-roles';

interface Employment {
  user_id: string | null;
  branch_id: string | null;
  is_active: number | null;
}

const HAS_MEMBERSHIP = ['ACTIVE', 'FROZEN', 'SUSPENDED'];

/** Their sales would go to the new branch, and the old one's drawer would stay open without being shown to them. */
function requireNoOpenDrawer({ store }: Bookkeeper, userId: string, branchId: string): void {
  const drawer = store.get(
    `SELECT 1 FROM cash_register_sessions
     WHERE user_id = ? AND branch_id <> ? AND ${UNCLOSED_SESSION_CLAUSE} AND deleted_at IS NULL`,
    userId,
    branchId,
  );
  if (drawer)
    throw new Refusal(
      409,
      'Tiene un corte de caja sin cerrar en su sucursal: ciérralo antes de cambiarle la sucursal.',
    );
}

/**
 * Call it before the person gets a role as staff. An employment without a branch changes nothing.
 * @param formerBranchId where they worked until now
 */
export function moveToBranchOfWork(
  keeper: Bookkeeper,
  { user_id, branch_id, is_active }: Employment,
  formerBranchId: string | null = null,
): void {
  const { store } = keeper;
  const user = user_id && store.find(users, user_id);
  if (!user || !branch_id) return;
  // Staff without a branch sign in for the whole gym.
  const isForWholeGym = user.branch_id === null && accountRole(store, user.id) === 'personal';
  if (user.branch_id !== branch_id && !isForWholeGym) {
    requireNoOpenDrawer(keeper, user.id, branch_id);
    store.update(users, user.id, { branch_id });
  }

  const member = store.get<RowOf<typeof members>>(
    'SELECT * FROM members WHERE user_id = ? AND deleted_at IS NULL',
    user.id,
  );
  if (!member || !is_active || member.preferred_branch_id === branch_id) return;
  // Whoever pays to train at another branch keeps its door, until their finger is taken as an employee's.
  const trainsElsewhere =
    member.preferred_branch_id !== null &&
    member.preferred_branch_id !== formerBranchId &&
    HAS_MEMBERSHIP.includes(member.membership_status ?? '');
  if (!trainsElsewhere) store.update(members, member.id, { preferred_branch_id: branch_id });
}
