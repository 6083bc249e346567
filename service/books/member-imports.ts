/** Members with their running membership, brought in from another system's roster. Each is created once. */
import { addDaysToDay, type DayString, esFechaDeCalendario, zonedDayStartUtc } from '@/common/days/calendar-days';
import { HOUR_MS } from '@/common/days/time-zones';
import { roundMoney } from '@/common/money/cents';
import {
  type ImportedRow,
  LONG_TEXT_LIMIT,
  MEMBER_EMAIL_PATTERN,
  MEMBER_PHONE_PATTERN,
  type MemberRowToImport,
  SHORT_TEXT_LIMIT,
  type SkipReason,
} from '@/common/rules/membership/member-import';
import { MEMBER_IMPORT_MESSAGES as MESSAGES } from '@/common/rules/membership/member-import-messages';
import { members, memberships } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay, gymZone } from '../core/gym-days';
import type { RowOf } from '../core/rows';
import { takeMemberNumber } from './folios';
import {
  findAccount,
  findEarlierImport,
  findLiveMember,
  hasNameOf,
  type KnownMember,
  MemberIndex,
  personKeyOf,
} from './known-members';
import { payFee } from './member-fees';
import { projectMember, storePeriod } from './memberships';

/**
 * The options hold for the whole batch: the branch goes into each new account, member, member
 * number and membership period.
 */
export interface MemberImportOptions {
  branchId: string;
  /** They owe neither the joining fee nor, until the next anniversary, the annual one. */
  cuotasAlCorriente: boolean;
}

/**
 * What `run` returns for a row; `importMembers` puts the row number in front of it.
 */
type Result = Omit<ImportedRow, 'rowNumber'>;
type Plan = RowOf<typeof memberships>;

const failed = (error: string): Result => ({ outcome: 'failed', error });
const skipped = (skipReason: SkipReason, member: { id: string; member_number: string }): Result => ({
  outcome: 'skipped',
  skipReason,
  memberId: member.id,
  memberNumber: member.member_number,
});

/** The longest text that each column takes. */
const LIMITS = [
  ['firstName', users.columns.name.maxLength, 'El nombre'],
  ['lastName', users.columns.last_name.maxLength, 'El apellido'],
  ['email', users.columns.email.maxLength, 'El email'],
  ['address', LONG_TEXT_LIMIT, 'La dirección'],
  ['comentarios', LONG_TEXT_LIMIT, 'El comentario'],
  ['discountReason', SHORT_TEXT_LIMIT, 'El motivo de descuento'],
] as const;

/** The review at the desk lets no such row pass, but the plan may have changed since. */
function faultOf(row: MemberRowToImport, plan: Plan | undefined): string | null {
  const { email, phone, joinDate, membershipExpirationDate: expiration, discountAmount = 0 } = row;
  // A missing field counts as length 0. A column without a `maxLength` takes a text of any length,
  // since a comparison with undefined is false.
  const tooLong = LIMITS.find(([field, limit]) => (row[field]?.length ?? 0) > limit!);
  if (tooLong) return `${tooLong[2]} es demasiado largo (máximo ${tooLong[1]} caracteres)`;
  // Email and phone are optional, so their patterns are tested only when the row brings a value.
  if (email !== undefined && !MEMBER_EMAIL_PATTERN.test(email)) return MESSAGES.EMAIL_INVALID;
  if (phone !== undefined && !MEMBER_PHONE_PATTERN.test(phone)) return MESSAGES.PHONE_INVALID;
  if (!esFechaDeCalendario(joinDate)) return MESSAGES.FECHA_INSCRIPCION_INVALID;
  if (!esFechaDeCalendario(expiration)) return MESSAGES.FECHA_VENCIMIENTO_INVALID;
  // Days are compared as text, which gives the right order only after both have passed the
  // calendar check above. A membership may expire on the very day of joining.
  if (expiration < joinDate) return MESSAGES.FECHA_VENCIMIENTO_ANTES_DE_INSCRIPCION;
  if (!plan) return MESSAGES.TIPO_MEMBRESIA_NOT_FOUND;
  // The discount may equal the price but not exceed it: with a price of 500, a discount of 500
  // passes and leaves 0 to pay, while 501 is refused.
  return discountAmount > plan.price! ? MESSAGES.MONTO_DESCUENTO_EXCEEDS_PRICE : null;
}

/**
 * Both rely on the year-month-day form of `DayString`, in which the order of the text is the order
 * of the days.
 */
const earlier = (a: DayString, b: DayString) => (a < b ? a : b);
const later = (a: DayString, b: DayString) => (a > b ? a : b);

/**
 * Holds what the rows of one batch share: the options, the current day and the index of names.
 * Each row goes through `run`.
 */
class MemberImport {
  readonly #keeper: Bookkeeper;
  readonly #options: MemberImportOptions;
  readonly #today: DayString;
  /**
   * Built at the first row that comes without an email and kept for the rest. `#register` adds
   * each new person to it, so that two equal rows of one batch do not both become members.
   */
  #index: MemberIndex | undefined;

  constructor(keeper: Bookkeeper, options: MemberImportOptions) {
    this.#keeper = keeper;
    this.#options = options;
    // Read once, so a batch that runs past midnight still measures every row against the same day.
    this.#today = gymDay(keeper);
  }

  /** Noon of that day at the gym, but never later than now. */
  #instantOf(day: DayString): string {
    // For the current day noon may still lie ahead: at nine in the morning the result is nine
    // o'clock, not noon. A day in the future also becomes now.
    const noon = zonedDayStartUtc(day, gymZone(this.#keeper)) + 12 * HOUR_MS;
    return new Date(Math.min(noon, this.#keeper.clock.now())).toISOString();
  }

  /**
   * A plan that is inactive, deleted or of another gym comes back as undefined, which `faultOf`
   * turns into a refusal.
   */
  #planOf(id: string): Plan | undefined {
    return this.#keeper.store.get<Plan>(
      'SELECT * FROM "MEMBERSHIPS" WHERE id = ? AND gym_id = ? AND is_active = 1 AND deleted_at IS NULL',
      id,
      this.#keeper.session.gymId,
    );
  }

  /** Null when nobody stands in the way of a new member. */
  #knownPerson(row: MemberRowToImport): Result | null {
    // Without an email there is only the likeness to go by, which proves nothing, so a live
    // namesake makes the row fail instead of being skipped. A deleted one does not stand in the
    // way.
    if (!row.email) {
      this.#index ??= new MemberIndex(this.#keeper);
      const namesake = this.#index.withName(row);
      return namesake && !namesake.deleted_at ? failed(MESSAGES.POSIBLE_DUPLICADO) : null;
    }
    // The account found may belong to another gym, so that is checked before anything else about
    // it is told.
    const account = findAccount(this.#keeper, row.email);
    if (!account) return null;
    if (account.gym_id !== this.#keeper.session.gymId) return failed('Ese correo ya pertenece a otra persona.');
    if (account.deleted_at) return failed(MESSAGES.EMAIL_DE_CUENTA_ELIMINADA);
    // An account without a live member belongs to somebody who uses the system in another way; the
    // import does not turn it into a member.
    const member = findLiveMember(this.#keeper, account.id);
    if (!member) return failed(MESSAGES.EMAIL_DE_USUARIO);
    // The same email with the same name is the same person, already a member. With another name
    // the row fails, because the email would point to two people.
    return hasNameOf(row, member) ? skipped('already-member', member) : failed(MESSAGES.EMAIL_DE_OTRO_SOCIO);
  }

  /**
   * Creates the account first, since the member's row needs its id, and draws a member number from
   * the branch. `run` calls it only after the checks have passed, so a refused row uses up no
   * number.
   */
  #register(row: MemberRowToImport): KnownMember {
    const { store, session } = this.#keeper;
    const { branchId } = this.#options;
    const person = { name: row.firstName, last_name: row.lastName ?? null, phone: row.phone ?? null };
    const user_id = store.insert(users, {
      ...person,
      gym_id: session.gymId,
      branch_id: branchId,
      email: row.email,
      address: row.address,
      password_hash: '',
    });
    const member_number = takeMemberNumber(this.#keeper, branchId);
    const id = store.insert(members, {
      gym_id: session.gymId,
      user_id,
      member_number,
      join_date: row.joinDate,
      preferred_branch_id: branchId,
    });
    const member = { ...person, id, user_id, member_number, deleted_at: null };
    this.#index?.add(member);
    return member;
  }

  /** As long as the plan lasts, but without a wait for somebody who trains already. */
  #addMembership(userId: string, plan: Plan, row: MemberRowToImport): string {
    const { joinDate, membershipExpirationDate: expirationDate, discountAmount = 0 } = row;
    const fullPeriod = addDaysToDay(expirationDate, -plan.duration_days!);
    // Say today is day 100 and the plan lasts 30 days. Expiring on day 119, the period starts on
    // day 89. Expiring on day 145, it would start on day 115, so it starts today, on day 100. If
    // the member joins only on day 110, it starts then.
    const startDate = later(joinDate, earlier(fullPeriod, this.#today));
    const paid = {
      userId,
      membershipId: plan.id,
      branchId: this.#options.branchId,
      at: this.#instantOf(startDate),
      method: row.paymentMethod,
      cashier: null,
      pricePaid: roundMoney(plan.price! - discountAmount),
      listPrice: plan.price!,
    };
    // The period is stored as active even if its last day has passed; `projectMember` then marks
    // it as expired and derives the member's summary from the stored periods, so it must come
    // second.
    const periodId = storePeriod(this.#keeper, paid, { startDate, expirationDate });
    projectMember(this.#keeper, userId);
    return periodId;
  }

  /** The joining fee counts as paid on the first day, and the annual one on each anniversary since. */
  #settleFees(memberId: string, joined: DayString): void {
    const year = Number(this.#today.slice(0, 4));
    const thisYears = `${year}${joined.slice(4)}`;
    // The latest anniversary that has been reached. Somebody who joined on a 10 May gets last
    // year's 10 May when imported in March, and this year's when imported in June. Earlier
    // anniversaries are not recorded.
    const anniversary = thisYears <= this.#today ? thisYears : `${year - 1}${joined.slice(4)}`;
    // The amount is null because the fee was paid elsewhere, and there is no id because no sale
    // line stands behind it.
    const pay = (fee: 'inscription' | 'maintenance', day: DayString) =>
      payFee(this.#keeper, { memberId, fee, amount: null, cashier: null, at: this.#instantOf(day) });
    pay('inscription', joined);
    // During the first year the latest anniversary is the joining day itself, which the joining
    // fee already covers.
    if (anniversary > joined) pay('maintenance', anniversary);
  }

  run(row: MemberRowToImport): Result {
    const plan = this.#planOf(row.membershipId);
    // Looked up before the row is checked, so a row that was brought in earlier is skipped even if
    // its plan has been withdrawn since.
    const before = findEarlierImport(this.#keeper, row);
    if (before?.skipReason) return skipped(before.skipReason, before.member);
    const fault = faultOf(row, plan);
    if (fault) return failed(fault);
    // For an earlier import that is to be completed, this check would find the very member it
    // created and stop the row.
    const known = before ? null : this.#knownPerson(row);
    if (known) return known;

    const member = before?.member ?? this.#register(row);
    // `faultOf` has refused the row if there was no plan, hence the `!`.
    const periodId = this.#addMembership(member.user_id, plan!, row);
    if (this.#options.cuotasAlCorriente) this.#settleFees(member.id, row.joinDate);
    // Remembers the row under its person for `findEarlierImport`. The values go in by position, so
    // their order must follow the table's columns.
    this.#keeper.store.run(
      'INSERT OR REPLACE INTO _member_imports VALUES (?, ?, ?, ?, ?)',
      this.#keeper.session.gymId,
      personKeyOf(row),
      member.id,
      periodId,
      JSON.stringify(row),
    );
    return { outcome: before ? 'completed' : 'imported', memberId: member.id, memberNumber: member.member_number };
  }
}

/**
 * Takes the rows in order and answers each with one result. A refused row is a result too, not an
 * exception, so the ones after it still get their turn.
 */
export function importMembers(
  keeper: Bookkeeper,
  options: MemberImportOptions,
  rows: readonly MemberRowToImport[],
): ImportedRow[] {
  const run = new MemberImport(keeper, options);
  return rows.map((row) => ({ rowNumber: row.rowNumber, ...run.run(row) }));
}
