/** Employees: hiring somebody, with or without an account at the gym, their employment and their salary. */
import { randomUUID } from 'node:crypto';
import { calendarDay } from '@/common/days/calendar-days';
import { isUuid } from '@/common/text/uuid';
import { employeePositions, employees, employeeSalaries } from '@main/powersync/tables/staff.tables';
import { users } from '@main/powersync/tables/users.tables';
import { refreshCashPayable } from '../../books/payroll';
import { closeSessions } from '../../books/sign-ins';
import { moveToBranchOfWork } from '../../books/staff-branch';
import { Refusal } from '../../core/errors';
import { fieldsOf, readFields, requireColumns, requireOnly } from '../../core/fields';
import { gymDay } from '../../core/gym-days';
import { requireNewPassword, setPassword } from '../../core/passwords';
import { changeRow, checkReferences, createRow, recordOf, requireOwn } from '../../core/resources';
import { requireRight } from '../../core/rights';
import { type Call, route } from '../../core/routes';
import type { Row, RowInput, RowOf } from '../../core/rows';
import { accountRole } from '../../core/staff-roles';
import { giveDefaultRole, givePrimaryRole } from '../roles/default-role';
import { requireHoldsRole } from '../roles/role-limits';
import { requireFreeEmail, requireMayManage } from '../users/change-person';

/**
 * A hiring may name the `userId` but no end date, and a later change the reverse, so an employment
 * cannot be handed to another person.
 */
const EMPLOYMENT =
  'positionId department startDate branchId emergencyContactName emergencyContactPhone workEmail workPhone isTrainer';
const newEmployeeFields = fieldsOf(employees, `userId ${EMPLOYMENT}`);
const employeeFields = fieldsOf(employees, `${EMPLOYMENT} endDate`);
/** The person, where `name` is called `firstName`. */
const personFields = fieldsOf(users, 'lastName email phone birthDate gender address');

/** When and where the terminals admit somebody, and where they sign in. */
const ACCESS_COLUMNS = ['start_date', 'end_date', 'branch_id'] as const;

const DEFAULT_ROLE = 'receptionist';

type Employee = RowOf<typeof employees>;

const employeeOf = (call: Call) => requireOwn(call, employees, call.params.id!) as Employee;

function requirePosition(call: Call, id: unknown) {
  // A missing, null or malformed id stops here with a message about the field, before any lookup.
  if (!isUuid(id)) throw new Refusal(400, ['positionId should not be empty']);
  return requireOwn(call, employeePositions, id) as RowOf<typeof employeePositions>;
}

function salaryIn({ monthlySalary }: Record<string, unknown>): number | null {
  // Null means no salary, while 0 is a salary. `Number.isFinite` does not convert, so the string
  // `"5000"` is refused, and so are NaN and a missing value.
  if (monthlySalary === null || (Number.isFinite(monthlySalary) && (monthlySalary as number) >= 0))
    return monthlySalary as number | null;
  throw new Refusal(400, ['monthlySalary must be a positive number or null']);
}

/**
 * Creates the account of somebody who has none yet and returns its id. All checks come before the
 * row is written, so a refused password or a taken email leaves no account behind.
 */
function addPerson(call: Call, body: Record<string, unknown>, branch_id: string | null): string {
  // These three are not among `personFields`: the first name goes into the column `name`, and the
  // other two are handled by hand below.
  const { firstName, password, mustChangePassword = false, ...rest } = body;
  const person = readFields(rest, personFields);
  if (typeof firstName !== 'string' || !firstName.trim()) throw new Refusal(400, ['firstName should not be empty']);
  if (typeof person.email !== 'string') throw new Refusal(400, ['email should not be empty']);
  if (password !== undefined) requireNewPassword(password);
  if (typeof mustChangePassword !== 'boolean') throw new Refusal(400, ['mustChangePassword must be a boolean value']);
  requireFreeEmail(call, person.email);
  const id = randomUUID();
  createRow(call, users, {
    id,
    name: firstName.trim(),
    ...person,
    branch_id,
    password_hash: '',
    must_change_password: Number(mustChangePassword),
  });
  // Needs the row of the user, so it follows `createRow`. Without a password the account is
  // created all the same.
  if (password) setPassword(call.store, id, password);
  return id;
}

/**
 * An inactive employee counts as employed and the message points to reactivating them, which
 * avoids a second file for one person. Deleted employments do not count, so somebody can be hired
 * anew after one.
 */
function requireNotEmployed({ store, session }: Call, userId: string): void {
  const known = store.get<Employee>(
    'SELECT * FROM "EMPLOYEES" WHERE user_id = ? AND gym_id = ? AND deleted_at IS NULL',
    userId,
    session.gymId,
  );
  if (!known) return;
  const message = known.is_active
    ? 'Esta persona ya es empleada de este gimnasio.'
    : 'Esta persona ya tiene una ficha de empleado, inactiva: actívala desde la lista de empleados.';
  throw new Refusal(409, message, { code: 'DUPLICATE_ENTRY' });
}

/** Whoever is staff already keeps their roles. */
function giveRole(call: Call, user_id: string, roleId: unknown, suggested: string | null): void {
  // Without a chosen role, the position's own is put before the general default.
  if (roleId === undefined)
    return giveDefaultRole(call, user_id, suggested ? [suggested, DEFAULT_ROLE] : [DEFAULT_ROLE]);
  if (typeof roleId !== 'string') throw new Refusal(400, ['roleId must be a string']);
  // A role that was chosen explicitly is refused for existing staff, so that hiring does not
  // replace what they hold.
  if (accountRole(call.store, user_id) === 'personal')
    throw new Refusal(409, 'Esta cuenta ya tiene un rol: cámbialo desde su página de usuario.');
  // The caller cannot give just any role: `requireHoldsRole` has to accept it first.
  givePrimaryRole(call, user_id, requireHoldsRole(call, roleId).id);
}

function changeSalaryRow(
  { store, session }: Call,
  employee_id: string,
  changes: RowInput<typeof employeeSalaries>,
): void {
  // Looks past `deleted_at`, so an employee keeps one salary row, which is revived when needed.
  // Only the given columns change: moving to another branch leaves the wage as it is, and a new
  // wage leaves the branch.
  const known = store.get<{ id: string }>('SELECT id FROM employee_salaries WHERE employee_id = ?', employee_id);
  if (known) store.update(employeeSalaries, known.id, { ...changes, deleted_at: null });
  else store.insert(employeeSalaries, { gym_id: session.gymId, employee_id, ...changes });
}

/**
 * Hires either an existing user or a new person. The body is split by what `newEmployeeFields`
 * knows; everything else is taken as a detail of the person. The role, the employment, the salary
 * row and the cash list follow in that order, since they need the user's id and the later ones
 * also the employee.
 */
function hire(call: Call) {
  const { store, session } = call;
  const { roleId, monthlySalary = null, ...body } = call.body;
  const isEmployment = (property: string) => newEmployeeFields.has(property);
  const employment = readFields(
    Object.fromEntries(Object.entries(body).filter(([property]) => isEmployment(property))),
    newEmployeeFields,
  );
  const person = Object.fromEntries(Object.entries(body).filter(([property]) => !isEmployment(property)));
  // Absent counts as null here, because of the default above.
  const salary = salaryIn({ monthlySalary });
  // A salary of 0 needs the right too; only leaving it out or sending null does not.
  if (salary !== null) requireRight(call, 'sueldo');
  const position = requirePosition(call, employment.position_id);
  // Without a branch, the new employee joins the one where the caller is signed in.
  const branch_id = (employment.branch_id as string | null | undefined) ?? session.branchId;
  // `branch_id` is set after `...employment`, or a null in the body would undo the fallback. The
  // position's name is copied from the catalogue, since the body cannot send it.
  const row = { position: position.name, ...employment, branch_id };
  requireColumns(row, fieldsOf(employees, 'position startDate'));
  checkReferences(call, employees, row);

  let userId = employment.user_id as string | undefined;
  if (userId) {
    // For an existing account nothing about the person may be sent, so hiring cannot alter
    // somebody's name or email on the way.
    requireOnly(person);
    const { branch_id: signsInAt } = requireOwn(call, users, userId);
    requireNotEmployed(call, userId);
    // Hiring would move the sign-in of a person from another branch here, so the caller must be
    // allowed to manage them. A user without a branch, or already of this one, needs no such
    // check.
    if (signsInAt && signsInAt !== branch_id) requireMayManage(call, userId);
    moveToBranchOfWork(call, { user_id: userId, branch_id, is_active: 1 });
  } else userId = addPerson(call, person, branch_id);
  giveRole(call, userId, roleId, position.role_key);
  const id = store.insert(employees, { ...row, gym_id: session.gymId, user_id: userId });
  // Also without a salary: where this row is missing, the desk shows a hidden one.
  changeSalaryRow(call, id, { branch_id, monthly_salary: salary });
  // Last, because it depends on the employee, role and salary written above.
  refreshCashPayable(call, { user_id: userId });
  return recordOf(employees, store.find(employees, id)!);
}

function change(call: Call) {
  const changes: Row = readFields(call.body, employeeFields);
  const current = employeeOf(call);
  // Only a real difference counts: a form that sends the same dates and branch back needs no more
  // than the right to edit.
  if (ACCESS_COLUMNS.some((column) => column in changes && changes[column] !== current[column]))
    requireMayManage(call, current.user_id);
  // The employee carries a copy of the position's name, which has to change along with the id.
  if ('position_id' in changes) changes.position = requirePosition(call, changes.position_id).name;
  // Merged with the stored row, so that sending one date is enough to check both. With a stored
  // start of 2026-03-01, an end of 2026-02-28 is refused, and the same day is accepted.
  const { start_date, end_date } = { ...current, ...changes };
  if (end_date && String(end_date) < String(start_date))
    throw new Refusal(400, 'La fecha de baja no puede ser anterior a la de inicio.');
  const record = changeRow(call, employees, current.id, changes);
  if ('branch_id' in changes) {
    // Read again after the change, so it holds the new branch; `current` still has the old one,
    // and the move needs both.
    const moved = employeeOf(call);
    changeSalaryRow(call, current.id, { branch_id: moved.branch_id });
    moveToBranchOfWork(call, moved, current.branch_id);
  }
  refreshCashPayable(call, { id: current.id });
  return record;
}

/** Locked out, they would leave the gym without anybody who could let people in again. */
function isLastAdmin({ store, session, identity }: Call, userId: string): boolean {
  // `DISTINCT` counts a person once even if they hold the role in several rows; otherwise a lone
  // admin could look like two.
  const admins = store.all<{ id: string }>(
    `SELECT DISTINCT u.id FROM "USERS" u JOIN user_roles ur ON ur.user_id = u.id JOIN "ROLES" r ON r.id = ur.role_id
     WHERE r.key = 'gym_admin' AND u.gym_id = ? AND ur.deleted_at IS NULL AND r.deleted_at IS NULL AND r.is_active = 1`,
    session.gymId,
  );
  // Admins who are already locked out could not let anybody in, so they do not count.
  const admitted = admins.filter(({ id }) => identity.isAdmitted(id));
  return admitted.length === 1 && admitted[0]!.id === userId;
}

/**
 * Makes the handler for either direction. Both write the employee's row, then adjust the access of
 * the account, if there is one, and refresh the cash list.
 */
const setActive = (isActive: boolean) => (call: Call) => {
  requireOnly(call.body);
  const { id, user_id, end_date } = employeeOf(call);
  requireMayManage(call, user_id);
  // The terminals would go on refusing them for the end of the earlier employment.
  const today = gymDay(call);
  // If today is 2026-03-09, an end date of 2026-03-01 is cleared on activation, while one of today
  // or later stays. Without an end date, today is compared with itself and nothing is overdue.
  const isOverdue = isActive && (calendarDay(end_date) ?? today) < today;
  const record = changeRow(call, employees, id, { is_active: Number(isActive), ...(isOverdue && { end_date: null }) });
  if (user_id && isActive) call.identity.readmitStaff(user_id);
  else if (user_id && !isLastAdmin(call, user_id)) {
    // Refused first and signed out second, so that closing the sessions also ends their access.
    // For the last admin both steps are skipped: the employment becomes inactive, but the account
    // goes on working.
    call.identity.refuseStaff(user_id);
    closeSessions(call, call.identity.openSessionsOf(user_id));
  }
  refreshCashPayable(call, { id: call.params.id! });
  return record;
};

export default [
  // Not "employees:create" or "employees:update", which every cashier holds for clocking colleagues in and out.
  route('POST /employees', 'hr.employees.create', hire),
  route('PATCH /employees/:id', 'hr.employees.edit', change),
  route('PATCH /employees/:id/activate', 'hr.employees.edit', setActive(true)),
  route('PATCH /employees/:id/deactivate', 'hr.employees.edit', setActive(false)),
  route('PUT /employees/:id/salary', 'sueldo', (call) => {
    requireOnly(call.body, 'monthlySalary');
    const { id } = employeeOf(call);
    // The property must be present: an empty body is refused, while an explicit null removes the
    // wage and keeps the row.
    const monthly_salary = salaryIn(call.body);
    changeSalaryRow(call, id, { monthly_salary });
    // Comes after the new wage is stored, so that the refresh does not work from the old one.
    refreshCashPayable(call, { id });
    return { id, monthlySalary: monthly_salary };
  }),
];
