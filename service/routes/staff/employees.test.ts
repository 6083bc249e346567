/*
 * Drives the staff routes of one running test gym as owner, manager and people with chosen grants,
 * then compares the answers with the rows in the store. Small helpers supply valid requests, and
 * each test overrides just what it is about. The gym and its database are shared by the whole
 * file, so employees, roles and positions made in one test are still there in the next. That makes
 * the order matter: the test about the last administrator counts on no earlier test having hired
 * another one.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { members } from '@main/powersync/tables/members.tables';
import { employeeAttendance } from '@main/powersync/tables/staff.tables';
import { userRoles, users } from '@main/powersync/tables/users.tables';
import { DEMO_PASSWORD } from '../../demo/essentials';
import { callOpen, type SignedIn } from '../../testing/rest-client';
import { startTestGym } from '../../testing/test-gym';

/**
 * Top-level await finishes the setup before the tests are collected, so the module-level lookups
 * below can already read the store.
 */
const { service, store, as, withGrants } = await startTestGym();
const [owner, manager] = [as('owner'), as('manager')];

/**
 * An unknown key makes the lookup undefined, and reading its id then throws here instead of
 * sending a request with a bad role.
 */
const roleId = (key: string) => String(store.get('SELECT id FROM "ROLES" WHERE key = ?', key)!.id);
/**
 * The table name becomes part of the SQL text, as a placeholder can't stand for one, so pass
 * literals only. Deleted rows stay in the table with a deleted_at and are left out, so an empty
 * result means no live row.
 */
const rowsOf = (table: string, employeeId: string) =>
  store.all(`SELECT * FROM ${table} WHERE employee_id = ? AND deleted_at IS NULL`, employeeId);
const employeeRow = (id: string) => store.get('SELECT * FROM "EMPLOYEES" WHERE id = ?', id);
/**
 * Whether reception may pay somebody shows in the presence of a live row here: undefined means
 * that they can't be paid from the cash drawer, while a row with a null salary means that they
 * can.
 */
const payable = (id: string) =>
  store.get('SELECT * FROM cash_payable_employees WHERE id = ? AND deleted_at IS NULL', id);

const gymId = store.find(users, owner.userId)!.gym_id!;

/**
 * Positions get a running number because a name that is taken is refused with 409.
 */
let names = 0;
/**
 * The status isn't checked: a refused position shows up later, as an undefined id in the test that
 * uses it.
 */
const addPosition = async (more: object = {}) =>
  (await owner.call('POST /employee-positions/', { name: `Puesto ${++names}`, ...more })).body;

/**
 * Whoever is hired with the defaults holds this position and so can be paid from cash. A test that
 * needs the opposite adds a position without payableFromCash.
 */
const position = await addPosition({ payableFromCash: true });
const employment = { positionId: position.id, startDate: '2026-01-05', isTrainer: false };
/**
 * A function and not a constant, because each hire needs an email of its own: one that is in use
 * is refused with 409.
 */
const person = () => ({
  firstName: 'Nora',
  lastName: 'Gil',
  email: `${randomUUID()}@correo.example`,
  roleId: roleId('trainer'),
});

/**
 * The later spreads win, so a test can replace any default, the role and the salary included. The
 * owner hires because a manager is refused as soon as a salary is sent.
 */
const hire = async (more: object = {}) =>
  (await owner.call('POST /employees/', { ...employment, ...person(), monthlySalary: 9000, ...more })).body;

test('a new person gets an account, a role, a salary and, with a password, may sign in', async () => {
  const email = `${randomUUID()}@correo.example`;
  const employee = await hire({ email, password: 'temporal-99', mustChangePassword: true });
  expect(employee).toMatchObject({ position: position.name, branchId: owner.branchId, isActive: true });
  // Matching against an array also fixes its length: there must be exactly one live salary row.
  expect(rowsOf('employee_salaries', employee.id)).toMatchObject([{ monthly_salary: 9000 }]);
  expect(payable(employee.id)).toMatchObject({ full_name: 'Nora Gil', monthly_salary: 9000 });
  const login = await callOpen(service, 'POST /auth/login', { email, password: 'temporal-99' });
  expect(login.body.user).toMatchObject({ mustChangePassword: true });
});

/**
 * Writes a person straight into the store, with an account and the member role but no employment,
 * which is the state that hiring an existing person starts from.
 */
const memberOnly = () => {
  const id = store.insert(users, { gym_id: store.find(users, owner.userId)!.gym_id, name: 'Eva', password_hash: '' });
  // The user's id also serves as the id of the role row, which is unique as long as this helper
  // gives a person just one role.
  store.run('INSERT INTO user_roles (id, user_id, role_id, is_primary) VALUES (?, ?, ?, 1)', id, id, roleId('member'));
  return id;
};
/**
 * Throws if the person has no primary role, so a hire that removed the old role without setting a
 * new one fails here.
 */
const primaryRole = (userId: string) =>
  store.get(
    `SELECT r.key FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id WHERE ur.user_id = ? AND ur.is_primary = 1`,
    userId,
  )!.key;

test('a member who is hired gets the chosen role; somebody with a role keeps theirs', async () => {
  const userId = memberOnly();
  // The person's name and email are left out because userId points to an account that exists. The
  // salary is sent as an explicit null.
  const link = (body: object) => owner.call('POST /employees/', { ...employment, monthlySalary: null, ...body });
  expect((await link({ userId, roleId: roleId('trainer') })).status).toBe(201);
  expect(primaryRole(userId)).toBe('trainer');
  // The same person can't be employed twice. No role is sent here, so the 409 can't come from the
  // role.
  expect((await link({ userId })).status).toBe(409);

  const cashier = as('cashier').userId;
  // A role may only be chosen for somebody who has no staff role yet. The same request without
  // roleId passes on the next line, which shows that the role alone was refused.
  expect((await link({ userId: cashier, roleId: roleId('branch_manager') })).status).toBe(409);
  expect((await link({ userId: cashier })).status).toBe(201);
  expect(primaryRole(cashier)).toBe('cashier');
});

test('a technician of the provider portal who is hired gets a staff role and signs in at the desk', async () => {
  const [email, password] = [`${randomUUID()}@taller.example`, 'temporal-99'];
  const technician = { name: 'Ramiro', phone: '5551234567', email, password };
  await owner.call('POST /maintenance-providers/with-access', technician);
  const userId = store.get<{ id: string }>('SELECT id FROM "USERS" WHERE email = ?', email)!.id;
  // The credentials are right, and the answer is 403 where a dismissed employee gets 401. The same
  // login succeeds after the hire.
  expect((await callOpen(service, 'POST /auth/login', { email, password })).status).toBe(403);

  // No role is sent, so this also fixes the default: the technician becomes a receptionist, and
  // the account gets the branch of the owner who hires.
  await owner.call('POST /employees/', { ...employment, monthlySalary: null, userId });
  expect(primaryRole(userId)).toBe('receptionist');
  expect((await callOpen(service, 'POST /auth/login', { email, password })).status).toBe(200);
  expect(store.find(users, userId)!.branch_id).toBe(owner.branchId);
});

/**
 * Looked up at module level because a test.each table further down puts it in a row, and such
 * tables are built while the tests are collected.
 */
const otherBranch = store.get<{ id: string }>('SELECT id FROM "BRANCHES" WHERE id <> ?', owner.branchId)!.id;

test('whoever is moved signs in at the new branch, and its terminals get them', async () => {
  const password = 'temporal-99';
  const email = `${randomUUID()}@correo.example`;
  const { id, userId } = await hire({ email, password });
  // The employee is registered as a member too, so that there is a preferred branch for the move
  // to change.
  const accessRecord = (await owner.call('POST /members', { id: randomUUID(), userId, joinDate: '2026-01-05' })).body
    .id;
  const move = (body: object) => owner.call(`PATCH /employees/${id}`, body);
  // Signs in anew each time, because the branch is read from the access token and an older token
  // would still carry the old one.
  const signInBranch = async () => {
    const { accessToken } = (await callOpen(service, 'POST /auth/login', { email, password })).body;
    return service.identity.read(accessToken).branchId;
  };
  const doorBranch = () => store.find(members, accessRecord)!.preferred_branch_id;
  expect([await signInBranch(), doorBranch()]).toEqual([owner.branchId, owner.branchId]);

  const opening = { register_id: 'MAIN-REGISTER', opened_at: '2026-01-05T15:00:00Z', opening_balance: 0 };
  // A cash session that is merely paused still ties its user to the branch. The move is refused
  // with 409 and the employee's row keeps its branch until the session is closed.
  const drawer = { ...opening, gym_id: gymId, branch_id: owner.branchId, user_id: userId, status: 'PAUSED' } as const;
  const drawerId = store.insert(cashRegisterSessions, drawer);
  expect(await move({ branchId: otherBranch })).toMatchObject({ status: 409 });
  expect(employeeRow(id)).toMatchObject({ branch_id: owner.branchId });
  store.update(cashRegisterSessions, drawerId, { status: 'CLOSED' });

  await move({ branchId: otherBranch });
  // Taking the branch away from the employment moves nobody: sign-in and door both stay at the
  // branch of the move before.
  await move({ branchId: null });
  expect([await signInBranch(), doorBranch()]).toEqual([otherBranch, otherBranch]);

  // An account without a branch isn't tied to one. The move back then changes the door but leaves
  // the sign-in branch null, hence the pair of null and the owner's branch.
  store.update(users, userId, { branch_id: null });
  await move({ branchId: owner.branchId });
  expect([await signInBranch(), doorBranch()]).toEqual([null, owner.branchId]);
});

test('a known person who is hired signs in where they work; the door that they pay for stays theirs', async () => {
  // Each run makes a new person, whose membership starts at the owner's branch, and hires them at
  // the other one. It returns the account's branch first and the membership's second.
  const hireKnown = async (status: 'ACTIVE' | 'EXPIRED') => {
    const userId = memberOnly();
    const { id } = (await owner.call('POST /members', { id: randomUUID(), userId, joinDate: '2026-01-05' })).body;
    // The status is written directly to the store, after the membership exists and before the
    // hire, which is the moment when it has to count.
    store.update(members, id, { membership_status: status });
    await owner.call('POST /employees/', { ...employment, monthlySalary: null, userId, branchId: otherBranch });
    return [store.find(users, userId)!.branch_id, store.find(members, id)!.preferred_branch_id];
  };
  expect(await hireKnown('EXPIRED')).toEqual([otherBranch, otherBranch]);
  // With an active membership only the account moves; the door stays at the branch where the
  // person joined. An expired one follows the job.
  expect(await hireKnown('ACTIVE')).toEqual([otherBranch, owner.branchId]);
});

test('activating somebody clears an end that has passed, not one to come', async () => {
  const { id } = await hire();
  // Both runs use the same employee. The awaits in the array below run from left to right, so the
  // second starts after the first has cleared its end date.
  const reactivatedWith = async (endDate: string) => {
    await owner.call(`PATCH /employees/${id}`, { endDate });
    await owner.call(`PATCH /employees/${id}/deactivate`);
    return (await owner.call(`PATCH /employees/${id}/activate`)).body.endDate;
  };
  expect([await reactivatedWith('2026-01-31'), await reactivatedWith('2099-01-31')]).toEqual([null, '2099-01-31']);
});

test('nobody hires with a role or a salary that they may not give', async () => {
  // Unlike the hire helper this sends no salary by default, since the manager may not set one.
  const hireAs = (body: object) => manager.call('POST /employees/', { ...employment, ...person(), ...body });
  expect((await hireAs({ roleId: roleId('gym_admin') })).status).toBe(403);
  expect((await hireAs({ roleId: roleId('cashier'), monthlySalary: 9000 })).status).toBe(403);
  // The same cashier without a salary is accepted, so the refusal before it was about the salary
  // and not about the role.
  expect((await hireAs({ roleId: roleId('cashier') })).status).toBe(201);
});

// Each row spoils one field of an otherwise valid hire. The undefined startDate replaces the valid
// one, so the field is missing. The password has nine characters with its blanks but five without
// them. The last row sends a field that the route doesn't know, which is refused and not ignored.
test.each([
  [{ email: 'direccion@animo.example' }, 409],
  [{ positionId: randomUUID() }, 404],
  [{ startDate: undefined }, 400],
  [{ password: '  corta  ' }, 400],
  [{ monthlySalary: -1 }, 400],
  [{ salary: 1 }, 400],
])('hiring with %o is refused with %i, and leaves no account behind', async (wrong, status) => {
  // Counting the whole table catches an account under whatever email. A hire writes a user as well
  // as an employee, so a refusal must undo or precede both.
  const count = () => store.get('SELECT COUNT(*) AS users FROM "USERS"');
  const before = count();
  expect((await owner.call('POST /employees/', { ...employment, ...person(), ...wrong })).status).toBe(status);
  expect(count()).toEqual(before);
});

test('changes of the employment reach reception; a salary needs its own right', async () => {
  const { id } = await hire();
  // This position isn't payable from cash, unlike the one that the employee was hired with.
  const other = await addPosition();
  expect(await manager.call(`PUT /employees/${id}/salary`, { monthlySalary: 1 })).toMatchObject({ status: 403 });
  // A salary of null is a valid value: the employee stays payable, only without a set amount.
  await owner.call(`PUT /employees/${id}/salary`, { monthlySalary: null });
  expect(payable(id)).toMatchObject({ monthly_salary: null });
  await manager.call(`PATCH /employees/${id}`, { positionId: other.id, endDate: '2026-03-01' });
  expect(employeeRow(id)).toMatchObject({ position: other.name, end_date: '2026-03-01' });
  // The position alone causes this, not the end date sent along with it: further down the old
  // position makes the employee payable again while that end date still stands.
  expect(payable(id)).toBeUndefined();
  // Only the start is sent, so it has to be compared with the stored end: 2026-03-02 is one day
  // after 2026-03-01.
  expect((await manager.call(`PATCH /employees/${id}`, { startDate: '2026-03-02' })).status).toBe(400);

  await manager.call(`PATCH /employees/${id}`, { positionId: position.id });
  expect(payable(id)).toBeDefined();
  await manager.call(`PATCH /employees/${id}/deactivate`);
  expect(payable(id)).toBeUndefined();
  await manager.call(`PATCH /employees/${id}/activate`);
  expect(payable(id)).toBeDefined();
});

test('reception may pay somebody again whose role, which paid wages, was deleted', async () => {
  // Somebody whose role may pay out wages isn't offered as a payee themselves. Deleting the role
  // takes that grant away, and the row must come back without any change to the employee.
  const payer = withGrants('reception', 'reception.payroll_payout');
  const { id } = await hire({ roleId: payer.roleId });
  expect(payable(id)).toBeUndefined();
  expect((await owner.call(`DELETE /permissions/roles/${payer.roleId}`)).status).toBe(200);
  expect(payable(id)).toBeDefined();
});

test('whoever is dismissed is signed out everywhere and let in again once reactivated', async () => {
  const email = `${randomUUID()}@correo.example`;
  const { id, userId } = await hire({ email, password: 'temporal-99' });
  const login = () => callOpen(service, 'POST /auth/login', { email, password: 'temporal-99' });
  const { body } = await login();
  // Uses the refresh token of the first login every time, so the later answers tell what became of
  // that one session.
  const refresh = () => callOpen(service, 'POST /auth/refresh', { refreshToken: body.refreshToken });
  expect((await refresh()).status).toBe(200);

  await manager.call(`PATCH /employees/${id}/deactivate`);
  expect((await refresh()).status).toBe(401);
  // The access token that was already handed out is refused too, not just its renewal.
  expect((await callOpen(service, 'POST /auth/validate', { token: body.accessToken })).status).toBe(401);
  expect(await login()).toMatchObject({ status: 401, body: { message: 'Account is inactive' } });
  // The account is the person's own, also in the member app.
  expect(store.find(users, userId)).toMatchObject({ is_active: 1 });
  const log = await owner.call(`GET /access-log?userId=${userId}`);
  // Two entries, the newest first: the attempt to sign in after the dismissal, then the session
  // that the dismissal ended, with the name of whoever did it.
  expect(log.body.data).toMatchObject([
    { outcome: 'inactive' },
    { status: 'ended', endReason: 'closed', endedByName: 'Héctor Olvera Ruiz' },
  ]);

  await manager.call(`PATCH /employees/${id}/activate`);
  expect((await login()).status).toBe(200);
  // Reactivating permits a new login but doesn't revive the session that was ended.
  expect((await refresh()).status).toBe(401);
});

test('only the last administrator of the gym stays admitted after a dismissal', async () => {
  // Hires an account that exists and sends no role, so the owner stays an administrator and merely
  // gains an employment that can be ended.
  const employ = async (userId: string) =>
    (await owner.call('POST /employees/', { ...employment, monthlySalary: null, userId })).body.id;
  const first = await employ(owner.userId);
  const email = `${randomUUID()}@correo.example`;
  const second = await hire({ email, password: 'temporal-99', roleId: roleId('gym_admin') });
  const statusOf = async (login: object) => (await callOpen(service, 'POST /auth/login', login)).status;
  // Returns the login status of the owner first and of the second administrator after it.
  const mayEnter = async () => [
    await statusOf({ email: 'direccion@animo.example', password: DEMO_PASSWORD }),
    await statusOf({ email, password: 'temporal-99' }),
  ];
  // While the owner remains, the second administrator can be shut out, giving 200 and 401. When
  // the owner's employment ends as well, the owner is still admitted, as nobody else could
  // administer the gym.
  await owner.call(`PATCH /employees/${second.id}/deactivate`);
  expect(await mayEnter()).toEqual([200, 401]);
  // Nor does the dismissal of the last one bring back those before.
  await owner.call(`PATCH /employees/${first}/deactivate`);
  expect(await mayEnter()).toEqual([200, 401]);
});

/**
 * May edit employees but lacks the other rights of an administrator, which is the difference that
 * the next two tests depend on.
 */
const editor = withGrants('hr', 'hr.employees', 'hr.employees.edit');

// An empty path means a plain PATCH of the employee with the body in the last column; the other
// two rows call an action that takes no body.
test.each([
  ['deactivated', '/deactivate', undefined],
  ['let in again', '/activate', undefined],
  ['given an end', '', { endDate: '2026-02-01' }],
  ['moved to another branch', '', { branchId: otherBranch }],
])(
  'an administrator is %s only by somebody with the same rights, a cashier by whoever edits employees',
  async (_, path, body) => {
    const change = (id: string, user: SignedIn = editor) => user.call(`PATCH /employees/${id}${path}`, body);
    const admin = await hire({ roleId: roleId('gym_admin') });
    const cashier = await hire({ roleId: roleId('cashier') });
    // Takes the employment and the account together, since a dismissal or a move could touch
    // either. Both must be identical after the refusal.
    const before = [employeeRow(admin.id), store.find(users, admin.userId)];
    expect(await change(admin.id)).toMatchObject({ status: 403, body: { code: 'FORBIDDEN' } });
    expect([employeeRow(admin.id), store.find(users, admin.userId)]).toEqual(before);
    // The same request by the same editor passes for a cashier, so the 403 depends on whose
    // employment it is.
    expect((await change(cashier.id)).status).toBe(200);
    expect((await change(admin.id, owner)).status).toBe(200);
  },
);

test("an administrator's other employment data may be edited by whoever edits employees", async () => {
  const { id, startDate, branchId } = await hire({ roleId: roleId('gym_admin') });
  // The start, branch and end are sent back with the values they already have, as a form does when
  // it saves everything. Only the department differs, and unchanged fields must not count as
  // moving or ending an administrator.
  const changes = { department: 'Ventas', startDate, branchId, endDate: null };
  expect((await editor.call(`PATCH /employees/${id}`, changes)).status).toBe(200);
});

test('nobody moves an administrator by registering them as an employee of another branch', async () => {
  const { gym_id, branch_id } = store.find(users, owner.userId)!;
  // An administrator with an account at the owner's branch but no employment yet, written directly
  // because the route would create both at once.
  const userId = store.insert(users, { gym_id, branch_id, name: 'Inés', password_hash: '' });
  store.insert(userRoles, { user_id: userId, role_id: roleId('gym_admin'), is_primary: true });
  const register = (branchId: string) => manager.call('POST /employees/', { ...employment, userId, branchId });
  expect((await register(otherBranch)).status).toBe(403);
  // Registering them where they already are moves nobody and is allowed. It also shows that the
  // refused attempt left no employment behind, as a second one would get 409.
  expect((await register(owner.branchId)).status).toBe(201);
});

test('a week replaces the last one as a whole', async () => {
  const { id: employeeId } = await hire();
  // The shift runs past midnight, from 22:00 to 06:00, so an end before the start must be
  // accepted.
  const day = (dayOfWeek: string, more: object = {}) => ({
    employeeId,
    dayOfWeek,
    startTime: '22:00',
    endTime: '06:00',
    isActive: true,
    ...more,
  });
  const save = (schedules: object[]) => manager.call('POST /employee-schedules/bulk-upsert', { employeeId, schedules });
  const first = await save([day('TUESDAY', { breakMinutes: 30, notes: 'Llaves' }), day('MONDAY')]);
  // Tuesday was sent first but Monday comes back first: the answer is in the order of the week.
  expect(first.body).toMatchObject([{ dayOfWeek: 'MONDAY' }, { dayOfWeek: 'TUESDAY', breakMinutes: 30 }]);
  // A day may occur once per week, and each entry must name the same employee as the request
  // around it.
  expect((await save([day('TUESDAY'), day('TUESDAY')])).status).toBe(400);
  expect((await save([day('MONDAY', { employeeId: randomUUID() })])).status).toBe(400);

  // Tuesday keeps its row and id, but the break returns to 0 and the notes to null because they
  // weren't sent again. Monday, which is missing from the list, is dropped, and Sunday is added.
  const second = await save([day('TUESDAY'), day('SUNDAY')]);
  expect(second.body).toMatchObject([
    { id: first.body[1].id, dayOfWeek: 'TUESDAY', breakMinutes: 0, notes: null },
    { dayOfWeek: 'SUNDAY' },
  ]);
  // An empty list is valid and clears the week.
  expect((await save([])).body).toEqual([]);
  expect(rowsOf('employee_schedules', employeeId)).toEqual([]);
});

test('whoever hires somebody enters their first week, and changes no later one', async () => {
  const recruiter = withGrants('hr', 'hr.employees', 'hr.employees.create');
  // The defaults save a Monday as the recruiter; a test passes another user or an empty list of
  // days to change or clear the week.
  const save = (employeeId: string, user: SignedIn = recruiter, days = ['MONDAY']) => {
    const schedules = days.map((dayOfWeek) => ({ employeeId, dayOfWeek, startTime: '09:00', endTime: '18:00' }));
    return user.call('POST /employee-schedules/bulk-upsert', { employeeId, schedules });
  };
  const { id } = await hire();
  expect((await save(id)).body).toMatchObject([{ dayOfWeek: 'MONDAY' }]);
  expect((await save(id)).status).toBe(403);
  // The manager clears the week, yet the recruiter stays locked out: having no live schedule isn't
  // the same as never having had one.
  await save(id, manager, []);
  expect((await save(id)).status).toBe(403);
  expect(rowsOf('employee_schedules', id)).toEqual([]);

  const { id: withoutWeek } = await hire();
  // A recorded shift also ends the time for a first week, even though this employee never had a
  // schedule.
  const shift = { employee_id: withoutWeek, work_date: '2026-01-05', clock_in: '2026-01-05T15:00:00Z' };
  store.insert(employeeAttendance, { ...shift, status: 'PRESENT' });
  expect((await save(withoutWeek)).status).toBe(403);
});

test('a position is renamed on its employees, and stays while somebody has it', async () => {
  const mine = await addPosition({ defaultDepartment: 'Ventas', roleKey: 'cashier' });
  const { id } = await hire({ positionId: mine.id });
  const change = (body: object, user = owner) => user.call(`PATCH /employee-positions/${mine.id}`, body);
  // Names are compared without regard to case, so the upper-case form of another position's name
  // is taken.
  expect((await change({ name: position.name.toUpperCase() })).status).toBe(409);
  await change({ name: 'Anfitrión' });
  expect(employeeRow(id)).toMatchObject({ position: 'Anfitrión' });
  // A manager may switch cash payment off but not on; only the owner's request to allow it goes
  // through.
  expect((await change({ payableFromCash: true }, manager)).status).toBe(403);
  expect((await change({ payableFromCash: false, isActive: false }, manager)).status).toBe(200);
  expect(payable(id)).toBeUndefined();
  // The position was made inactive above and isn't activated again here, so its employees can be
  // paid as long as the flag for cash is on.
  await change({ payableFromCash: true });
  expect(payable(id)).toMatchObject({ position_name: 'Anfitrión' });

  const remove = () => owner.call(`DELETE /employee-positions/${mine.id}`);
  expect((await remove()).status).toBe(409);
  // Once its only holder has moved to another position, the same deletion is accepted.
  await owner.call(`PATCH /employees/${id}`, { positionId: position.id });
  expect((await remove()).status).toBe(200);
});

test("a trainer's link to the member app: invited, linked, ended", async () => {
  const { id } = await hire({ isTrainer: true, email: 'nora@correo.example' });
  const { id: cleaner } = await hire();
  const link = (employeeId: string) => as('manager').call(`GET /employees/${employeeId}/nubo-link-status`);
  // The name of the app is offered to trainers only, unless there has been a link: this employee
  // is no trainer and never had one, so it is null.
  expect((await link(cleaner)).body).toMatchObject({ status: 'never_linked', partnerName: null });
  expect((await link(id)).body).toMatchObject({ status: 'never_linked', partnerName: 'Nubo', lastInviteAt: null });
  const invite = () => owner.call(`POST /employees/${id}/invite-to-nubo`, {});
  expect((await invite()).body).toEqual({ sentToEmail: 'nora@correo.example' });
  // An invitation isn't a link yet, so there is nothing to end and the answer is 409.
  expect((await owner.call(`DELETE /employees/${id}/nubo-link`)).status).toBe(409);

  // Stands in for the trainer accepting in the app. The link table holds the employee's id in
  // member_id.
  store.run(`UPDATE _app_links SET status = 'active' WHERE member_id = ?`, id);
  expect((await invite()).body.message).toBe('Este entrenador ya está vinculado a Nubo.');
  expect((await owner.call('GET /employees/trainer-nubo-stats')).body).toMatchObject({
    available: true,
    trainers: [{ employeeId: id, advisedMembersCount: 0 }],
  });
  expect((await owner.call(`DELETE /employees/${id}/nubo-link`)).body).toEqual({ partnerName: 'Nubo' });
  // An ended link stays on record as revoked and doesn't fall back to never_linked.
  expect((await link(id)).body).toMatchObject({ status: 'revoked' });
});

test('a cashier, who clocks colleagues in and out, changes no employee', async () => {
  const { id } = await hire();
  const clerk = withGrants('reception', 'reception.access.clock_in', 'reception.access.clock_out');
  // The requests are well formed, the empty week included, so each 403 comes from the missing
  // right and not from the body.
  const attempts = [
    await clerk.call('POST /employees/', { ...employment, ...person() }),
    await clerk.call(`PATCH /employees/${id}/deactivate`),
    await clerk.call('POST /employee-schedules/bulk-upsert', { employeeId: id, schedules: [] }),
  ];
  expect(attempts.map(({ status }) => status)).toEqual([403, 403, 403]);
});
