/** The rows of an imported roster under review: each row's own faults, what the server knows of it, and repeated rows. */
import { type DayString, esFechaDeCalendario } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import {
  LONG_TEXT_LIMIT,
  MEMBER_EMAIL_PATTERN,
  MEMBER_PHONE_PATTERN,
  type RowClassification,
  SHORT_TEXT_LIMIT,
} from '@/common/rules/membership/member-import';
import { MEMBER_IMPORT_MESSAGES as MESSAGES } from '@/common/rules/membership/member-import-messages';
import { normalizarFechaDeCelda } from '@/common/spreadsheets/cell-dates';
import { pareceNotacionCientifica } from '@/common/spreadsheets/cell-values';
import type { FilaDeExcel } from '@/common/spreadsheets/read-spreadsheet';
import { normalizarIdentidad, repararSurrogados } from '@/common/text/identity';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { classificationProblems, type MemberColumnKey, type MemberRowProblem } from './classification';

/**
 * Both columns go through normalizarFechaDeCelda in validateMemberRow, and what is no day stays in
 * the row as it was written.
 */
export const MEMBER_DATE_COLUMNS: readonly MemberColumnKey[] = ['fecha_inscripcion', 'fecha_vencimiento'];

/**
 * Stands in for a blank payment cell, so a row without a method counts as CASH and gets no problem
 * for it.
 */
const DEFAULT_PAYMENT_WORD = 'EFECTIVO';
/**
 * The keys are upper case because validateMemberRow raises the cell to upper case before it looks
 * here: "tarjeta" becomes "TARJETA" and gives CARD. A key in lower case would find nothing.
 */
const PAYMENT_WORDS: ReadonlyMap<string, PaymentMethod> = new Map([
  [DEFAULT_PAYMENT_WORD, 'CASH'],
  ['TARJETA', 'CARD'],
  ['TRANSFERENCIA', 'TRANSFER'],
]);

/**
 * `price` is compared directly with the discount read from the sheet, so both must be in pesos,
 * not in cents.
 */
export interface PlanDeMembresia {
  id: string;
  name: string;
  price: Pesos;
  durationDays: number;
}

/**
 * Derived from the problems of a row by statusOfProblems. Whoever changes `errors` must derive it
 * again, as markFileDuplicates does.
 */
export type RowStatus = 'valid' | 'warning' | 'error';

/** What came of a row that was sent. */
export interface ResultadoDeImportacion {
  resultado: 'importada' | 'completada' | 'omitida' | 'fallida' | 'sin-confirmar';
  detalle?: string | undefined;
  memberId?: string | undefined;
  memberNumber?: string | undefined;
  /** An attempt stayed without an answer, and none since has told whether it arrived. */
  quizaImportada?: boolean | undefined;
}

/**
 * The result fields are optional because validateMemberRow sets none of them: a row that was just
 * checked has no outcome.
 */
export interface MemberImportRow extends Partial<ResultadoDeImportacion> {
  /**
   * Made anew by each check, also by validateRowRecord. What stays the same from one check to the
   * next is `rowNumber`.
   */
  id: string;
  /** In the sheet, from 1. */
  rowNumber: number;
  nombre: string;
  firstName: string;
  lastName: string;
  email: string;
  /** Digits only, unless it was refused. */
  telefono: string;
  direccion: string;
  /** A day, or what was written instead of one; so is `fechaVencimiento`. */
  fechaInscripcion: string;
  tipoMembresia: string;
  /**
   * Undefined after a check that found no plan by name. validateRowRecord hands it back as the
   * chosen plan, so a choice between two plans of one name outlives the next check.
   */
  membershipId?: string | null | undefined;
  fechaVencimiento: string;
  motivoDescuento: string;
  montoDescuento: Pesos;
  /** A refused amount, so that its error stays until somebody types another. */
  montoRechazado?: string | undefined;
  metodoPago: string;
  /**
   * CASH also stands here when the word was not understood. Then `metodoPago` keeps that word and
   * the row carries an error.
   */
  paymentMethod: PaymentMethod;
  comentarios: string;
  status: RowStatus;
  errors: readonly MemberRowProblem[];
  clasificacion?: RowClassification | undefined;
  /** The edited row is being compared with the gym again. */
  comprobando?: boolean | undefined;
}

/**
 * `hoy` is the day against which future, old, expired and distant dates are judged. A row number
 * missing from `clasificaciones` adds no problem to its row.
 */
export interface MemberCheckContext {
  hoy: DayString;
  /** By row number. */
  clasificaciones: ReadonlyMap<number, RowClassification>;
}

/** Cells by header. */
type SheetRow = Readonly<Record<string, FilaDeExcel[string]>>;

/**
 * One error outweighs any number of warnings; a row is valid only with an empty list.
 */
const statusOfProblems = (problems: readonly MemberRowProblem[]): RowStatus => {
  if (problems.some(({ type }) => type === 'error')) return 'error';
  return problems.length > 0 ? 'warning' : 'valid';
};

/**
 * The first word is the first name and the rest is the last name: "Ana  Ruiz Soto" gives "ANA" and
 * "RUIZ SOTO". A single word leaves the last name empty, and an empty text gives two empty
 * strings.
 */
export function splitFullName(text: string): { firstName: string; lastName: string } {
  const [firstName = '', ...others] = text.trim().toUpperCase().split(/\s+/);
  return { firstName, lastName: others.join(' ') };
}

/** Null for what is no amount. Commas only group thousands: "1.200,50" could mean two amounts. */
function parseDiscountAmount(text: string): Pesos | null {
  // Takes off one leading peso sign and the spaces after it, so "$ 1,200.50" goes on as
  // "1,200.50".
  const written = text.trim().replace(/^\$\s*/, '');
  // Either plain digits or full groups of three, then optional decimals after a point. "1,200.50"
  // gives 1200.5, while "1,20", "1.200,50" and "-5" give null. The commas go only after the
  // pattern has matched, since removing them earlier would turn "1,20" into 120.
  return /^(\d+|[1-9]\d{0,2}(,\d{3})+)(\.\d+)?$/.test(written) ? Number(written.replaceAll(',', '')) : null;
}

/**
 * Some programs export a phone as a number with decimals. One in scientific notation has lost digits, so it stays as it is
 * written, and is refused until somebody types it.
 */
export function phoneDigitsOf(text: string): string {
  const written = text.trim();
  // The comma becomes a point for this test alone, so that "4,48123457E+09" is recognised too. The
  // text given back keeps its comma.
  if (pareceNotacionCientifica(written.replace(',', '.'))) return written;
  // The zero decimals must go before the other signs do: "4481234567.0" gives "4481234567", but
  // stripping the point first would leave a false eleventh digit. "(448) 123-4567" gives the same
  // ten digits.
  return written.replace(/^(\d+)[.,]0+$/, '$1').replace(/\D/g, '');
}

/**
 * Changes the year digits and nothing else, so "2024-02-29" plus 2 is "2026-02-29", which is no
 * calendar day. That is enough for the comparisons of text made here, but not for a date to be
 * stored. Padding keeps the four digits those comparisons rely on.
 */
const addYears = (day: DayString, years: number): DayString =>
  String(Number(day.slice(0, 4)) + years).padStart(4, '0') + day.slice(4);

/** Two plans may have one name: the one that was chosen counts as long as its name is still the row's. */
function planOf(name: string, plans: readonly PlanDeMembresia[], chosenId: string | null | undefined) {
  // The case of the letters doesn't count: "mensual" in the sheet finds the plan "Mensual".
  const wanted = name.toLowerCase();
  const named = plans.filter((plan) => plan.name.toLowerCase() === wanted);
  // Without a choice, or with one whose plan has another name, the first plan of that name counts.
  // No match gives undefined.
  return named.find(({ id }) => id === chosenId) ?? named[0];
}

/**
 * Collects the problems instead of stopping at the first, and gives back a row even when nothing
 * in it can be used. The order of the checks matters: the editor shows the first problem it finds
 * for a field. Repeated rows are not looked for here, since that takes the whole list.
 */
export function validateMemberRow(
  sheetRow: SheetRow,
  rowNumber: number,
  plans: readonly PlanDeMembresia[],
  { hoy, clasificaciones }: MemberCheckContext,
  chosenPlanId?: string | null,
): MemberImportRow {
  const errors: MemberRowProblem[] = [];
  const refuse = (field: MemberColumnKey, message: string) => errors.push({ field, message, type: 'error' });
  const warn = (field: MemberColumnKey, message: string) => errors.push({ field, message, type: 'warning' });
  // A missing column reads as empty text. Numbers become text too, which lets validateRowRecord
  // pass `montoDescuento` back through the same path.
  const cell = (key: MemberColumnKey) => repararSurrogados(String(sheetRow[key] ?? ''));
  const text = (key: MemberColumnKey) => cell(key).trim();
  const refuseLongText = (key: MemberColumnKey, value: string, limit: number) => {
    if (value.length > limit) refuse(key, `${MESSAGES.TEXTO_DEMASIADO_LARGO} (máximo ${limit} caracteres)`);
  };

  const nombre = text('nombre');
  if (nombre === '') refuse('nombre', MESSAGES.NOMBRE_REQUIRED);
  else if (nombre.length < 2) refuse('nombre', MESSAGES.NOMBRE_TOO_SHORT);
  refuseLongText('nombre', nombre, SHORT_TEXT_LIMIT);

  // In lower case, because markFileDuplicates compares e-mails as exact text.
  const email = text('email').toLowerCase();
  if (email !== '' && !MEMBER_EMAIL_PATTERN.test(email)) refuse('email', MESSAGES.EMAIL_INVALID);
  refuseLongText('email', email, SHORT_TEXT_LIMIT);

  const telefono = phoneDigitsOf(cell('telefono'));
  if (telefono !== '' && !MEMBER_PHONE_PATTERN.test(telefono)) refuse('telefono', MESSAGES.PHONE_INVALID);

  const direccion = text('direccion');
  refuseLongText('direccion', direccion, LONG_TEXT_LIMIT);

  const fechaInscripcion = normalizarFechaDeCelda(cell('fecha_inscripcion'));
  // Kept for the check of the expiry below, which compares the two days only if this one is a day.
  const isJoinDay = esFechaDeCalendario(fechaInscripcion);
  // Days written as year, month and day sort as text, so plain comparison works. With today at
  // 2026-05-10, a join day of 1986-05-09 gets the warning for old dates and 1986-05-10 doesn't.
  if (fechaInscripcion === '') refuse('fecha_inscripcion', MESSAGES.FECHA_INSCRIPCION_REQUIRED);
  else if (!isJoinDay) refuse('fecha_inscripcion', MESSAGES.FECHA_INSCRIPCION_INVALID);
  else if (fechaInscripcion > hoy) warn('fecha_inscripcion', MESSAGES.FECHA_INSCRIPCION_FUTURA);
  else if (fechaInscripcion < addYears(hoy, -40)) warn('fecha_inscripcion', MESSAGES.FECHA_INSCRIPCION_ANTIGUA);

  const tipoMembresia = text('tipo_membresia');
  const plan = planOf(tipoMembresia, plans, chosenPlanId);
  if (tipoMembresia === '') refuse('tipo_membresia', MESSAGES.TIPO_MEMBRESIA_REQUIRED);
  else if (!plan) refuse('tipo_membresia', MESSAGES.TIPO_MEMBRESIA_NOT_FOUND);

  const fechaVencimiento = normalizarFechaDeCelda(cell('fecha_vencimiento'));
  // Expiring before the join day is an error, while having expired before today is a warning and
  // the row can still be imported. With today at 2026-05-10, an expiry of 2028-05-10 passes and
  // the day after gets a warning.
  if (fechaVencimiento === '') refuse('fecha_vencimiento', MESSAGES.FECHA_VENCIMIENTO_REQUIRED);
  else if (!esFechaDeCalendario(fechaVencimiento)) refuse('fecha_vencimiento', MESSAGES.FECHA_VENCIMIENTO_INVALID);
  else if (isJoinDay && fechaVencimiento < fechaInscripcion)
    refuse('fecha_vencimiento', MESSAGES.FECHA_VENCIMIENTO_ANTES_DE_INSCRIPCION);
  else if (fechaVencimiento < hoy) warn('fecha_vencimiento', MESSAGES.FECHA_VENCIMIENTO_EXPIRED);
  else if (fechaVencimiento > addYears(hoy, 2)) warn('fecha_vencimiento', MESSAGES.FECHA_VENCIMIENTO_LEJANA);

  const motivoDescuento = text('motivo_descuento');
  refuseLongText('motivo_descuento', motivoDescuento, SHORT_TEXT_LIMIT);

  // Kept as written, because a refused amount goes into `montoRechazado` and must fail again at
  // the next check. A blank cell means no discount.
  const writtenAmount = cell('monto_descuento');
  const amount = writtenAmount === '' ? 0 : parseDiscountAmount(writtenAmount);
  // Zero is an amount, so the test is for null. A discount may equal the price: for a plan of 519,
  // 519 passes and 520.5 is refused. Without a plan there is no price to compare with.
  if (amount === null) refuse('monto_descuento', MESSAGES.MONTO_DESCUENTO_INVALID);
  else if (plan && amount > plan.price) refuse('monto_descuento', MESSAGES.MONTO_DESCUENTO_EXCEEDS_PRICE);

  const metodoPago = text('metodo_pago').toUpperCase() || DEFAULT_PAYMENT_WORD;
  const paymentMethod = PAYMENT_WORDS.get(metodoPago);
  if (!paymentMethod) refuse('metodo_pago', MESSAGES.METODO_PAGO_INVALID);

  const comentarios = text('comentarios');
  refuseLongText('comentarios', comentarios, LONG_TEXT_LIMIT);

  // Found by row number, so the numbers must be the ones the server was asked about.
  const clasificacion = clasificaciones.get(rowNumber);
  if (clasificacion) errors.push(...classificationProblems(clasificacion, email !== ''));

  return {
    id: crypto.randomUUID(),
    rowNumber,
    nombre,
    ...splitFullName(nombre),
    email,
    telefono,
    direccion,
    fechaInscripcion,
    tipoMembresia,
    membershipId: plan?.id,
    fechaVencimiento,
    motivoDescuento,
    montoDescuento: amount ?? 0,
    montoRechazado: amount === null ? writtenAmount : undefined,
    metodoPago,
    paymentMethod: paymentMethod ?? 'CASH',
    comentarios,
    status: statusOfProblems(errors),
    errors,
    clasificacion,
  };
}

/**
 * Takes the row number the reader gave, or else the place in the list counted from 1. Repeated
 * rows are marked last, because whether a row may claim its e-mail depends on its own problems.
 */
export const validateMemberRows = (
  sheetRows: readonly FilaDeExcel[],
  plans: readonly PlanDeMembresia[],
  context: MemberCheckContext,
): readonly MemberImportRow[] =>
  markFileDuplicates(sheetRows.map((row, at) => validateMemberRow(row, row.__fila ?? at + 1, plans, context)));

/** Checks a row again, after an edit or a new answer of the server. */
export const validateRowRecord = (
  row: MemberImportRow,
  plans: readonly PlanDeMembresia[],
  context: MemberCheckContext,
): MemberImportRow =>
  validateMemberRow(
    {
      nombre: row.nombre,
      email: row.email,
      telefono: row.telefono,
      direccion: row.direccion,
      fecha_inscripcion: row.fechaInscripcion,
      tipo_membresia: row.tipoMembresia,
      fecha_vencimiento: row.fechaVencimiento,
      motivo_descuento: row.motivoDescuento,
      monto_descuento: row.montoRechazado ?? row.montoDescuento,
      metodo_pago: row.metodoPago,
      comentarios: row.comentarios,
    },
    row.rowNumber,
    plans,
    context,
    row.membershipId,
  );

/**
 * The problems markFileDuplicates takes off and works out again on each run. A new code of that
 * kind must be added here, or its old marks would stay among the row's own problems.
 */
const FILE_DUPLICATE_CODES = ['correo-repetido-en-archivo', 'persona-repetida-en-archivo', 'nombre-de-otra-fila'];

const isFileDuplicateProblem = ({ codigo }: MemberRowProblem): boolean =>
  codigo !== undefined && FILE_DUPLICATE_CODES.includes(codigo);

/** What won't be imported takes no e-mail and no name from a later row. */
const mayClaim = ({ clasificacion }: MemberImportRow, ownProblems: readonly MemberRowProblem[]) =>
  statusOfProblems(ownProblems) !== 'error' &&
  !(clasificacion?.estado === 'importada' && clasificacion.motivoDeOmision);

/**
 * The messages are compared too, because they hold the number of the earlier row: "(fila 2)"
 * turning into "(fila 3)" is a change. Equal lengths are checked first, so `others[at]` exists.
 */
const sameProblems = (some: readonly MemberRowProblem[], others: readonly MemberRowProblem[]) =>
  some.length === others.length &&
  some.every(({ codigo, message }, at) => codigo === others[at]!.codigo && message === others[at]!.message);

/** Marks the rows that repeat an earlier one. Gives back the very same list when that changes no mark. */
export function markFileDuplicates(rows: readonly MemberImportRow[]): readonly MemberImportRow[] {
  // Each map leads from a value to the number of the row that claimed it first; later repeats all
  // point to that row.
  const emails = new Map<string, number>();
  const names = new Map<string, number>();
  let hasChanged = false;

  const marked = rows.map((row) => {
    // Old marks come off before anything is judged. If row 2 is removed, row 4 with the same
    // e-mail must count as unmarked to claim it in turn.
    const own = row.errors.filter((problem) => !isFileDuplicateProblem(problem));
    const claims = mayClaim(row, own);
    const repeated: MemberRowProblem[] = [];

    // With one e-mail in rows 2 and 4, row 2 claims it and row 4 gets an error naming row 2. An
    // empty e-mail is not claimed, so rows without one don't collide.
    const emailRow = emails.get(row.email);
    if (emailRow !== undefined)
      repeated.push({
        field: 'email',
        message: `${MESSAGES.EMAIL_DUPLICATE_EXCEL} (fila ${emailRow})`,
        type: 'error',
        codigo: 'correo-repetido-en-archivo',
      });
    else if (claims && row.email !== '') emails.set(row.email, row.rowNumber);

    // A shared name is a warning if the row has an e-mail, as it may be another person, and an
    // error if it has none. A row already marked for its e-mail doesn't claim its name.
    const name = normalizarIdentidad(row.firstName, row.lastName);
    const nameRow = names.get(name);
    if (nameRow !== undefined)
      repeated.push(
        row.email !== ''
          ? {
              field: 'nombre',
              message: `${MESSAGES.NOMBRE_DE_OTRA_FILA} (fila ${nameRow})`,
              type: 'warning',
              codigo: 'nombre-de-otra-fila',
            }
          : {
              field: 'nombre',
              message: `${MESSAGES.PERSONA_DUPLICADA_EXCEL} (fila ${nameRow})`,
              type: 'error',
              codigo: 'persona-repetida-en-archivo',
            },
      );
    else if (claims && name !== '' && repeated.length === 0) names.set(name, row.rowNumber);

    // Hands back the same object when its marks still hold, so a row that didn't change keeps its
    // identity.
    if (sameProblems(row.errors.filter(isFileDuplicateProblem), repeated)) return row;
    hasChanged = true;
    // The status has to follow the new list: a row whose last mark is gone can become valid again.
    const errors = [...own, ...repeated];
    return { ...row, errors, status: statusOfProblems(errors) };
  });
  return hasChanged ? marked : rows;
}
