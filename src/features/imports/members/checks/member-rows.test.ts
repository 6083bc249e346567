/*
 * Checks how the rows of a member spreadsheet are read, validated and compared with one another.
 * Most cases start from one good row, `ROW`, change a few cells and compare the messages that
 * result. Others pass a validated row to `validateRowRecord`, as after an edit, or give the
 * server's classification by row number. The last test validates a whole sheet, where the order of
 * the rows decides which one counts as the repetition.
 */
import { expect, test } from 'vitest';
import type { RowClassification } from '@/common/rules/membership/member-import';
import type { FilaDeExcel } from '@/common/spreadsheets/read-spreadsheet';
import {
  markFileDuplicates,
  type MemberImportRow,
  type PlanDeMembresia,
  validateMemberRow,
  validateMemberRows,
  validateRowRecord,
} from './member-rows';

/**
 * Two plans share a name and differ in price, so that the tests can tell which one a row was
 * given. By name alone it is the first, at 519.
 */
const PLANS: PlanDeMembresia[] = [
  { id: 'mensual', name: 'Mensualidad', price: 519, durationDays: 30 },
  { id: 'otra-mensual', name: 'Mensualidad', price: 300, durationDays: 30 },
];
/**
 * Valid against the fixed day below. The plan is in capitals on purpose: case doesn't matter when
 * it is looked up, though accents do, as the case "Mensualidád" shows.
 */
const ROW = {
  nombre: 'Ana Ruiz',
  email: 'ana@correo.example',
  telefono: '4481234567',
  fecha_inscripcion: '2026-01-15',
  tipo_membresia: 'MENSUALIDAD',
  fecha_vencimiento: '2027-01-15',
};
/**
 * The day is fixed, so the limits on dates don't move with the clock. The map's keys are row
 * numbers of the file.
 */
const context = (clasificaciones: [number, RowClassification][] = []) => ({
  hoy: '2026-12-21',
  clasificaciones: new Map(clasificaciones),
});
const check = (changes: object) => validateMemberRow({ ...ROW, ...changes }, 7, PLANS, context());
/**
 * Drops field and type, so a comparison of messages alone doesn't tell an error from a warning.
 */
const messagesOf = ({ errors }: MemberImportRow) => errors.map(({ message }) => message);

// `nombre` is trimmed but keeps its case and its inner blanks, while first and last name are split
// from it in capitals. The ".0" that a numeric cell leaves behind a phone is dropped.
test('a row is read as the server stores it', () => {
  const row = check({ nombre: ' ana  maría ruiz ', email: 'ANA@Correo.example', telefono: '4481234567.0' });
  expect(row).toMatchObject({
    nombre: 'ana  maría ruiz',
    firstName: 'ANA',
    lastName: 'MARÍA RUIZ',
    email: 'ana@correo.example',
    telefono: '4481234567',
    membershipId: 'mensual',
    paymentMethod: 'CASH',
    status: 'valid',
  });
});

// Many cases stand on either side of a limit. Forty years before the fixed day, 1986-12-21 passes
// and the day before it warns; two years ahead, 2028-12-21 passes and the day after it warns. A
// discount of 519.00 equals the price and passes, 519.01 doesn't. The repeated name has 503
// characters without its last blank, just over the 500 allowed.
test.each<[object, string[]]>([
  [{ nombre: ' ' }, ['El nombre es requerido']],
  [{ nombre: 'A' }, ['El nombre debe tener al menos 2 caracteres']],
  [{ nombre: 'Ana '.repeat(126) }, ['El texto es demasiado largo (máximo 500 caracteres)']],
  [{ email: '' }, []],
  [{ email: 'a..b@correo.example' }, ['El formato del email no es válido']],
  [{ email: 'ana.@correo.example' }, ['El formato del email no es válido']],
  [{ email: 'ana@correo' }, ['El formato del email no es válido']],
  [{ telefono: '+52 (448) 123-45 67' }, []],
  [{ telefono: 448123456 }, ['El teléfono debe tener entre 10 y 15 dígitos']],
  [{ fecha_inscripcion: '15/01/2025' }, ['El formato de fecha debe ser YYYY-MM-DD']],
  [{ fecha_inscripcion: '2026-12-22' }, ['La fecha de inscripción es futura: el socio no podrá entrar hasta ese día']],
  [{ fecha_inscripcion: '1986-12-21' }, []],
  [
    { fecha_inscripcion: '1986-12-20' },
    ['La inscripción es de hace más de 40 años: ¿un error en la fecha? Se importará tal cual'],
  ],
  [{ fecha_vencimiento: '2026-12-20' }, ['La membresía ya está vencida (se importará como EXPIRED)']],
  [{ fecha_vencimiento: '2026-01-14' }, ['La fecha de vencimiento es anterior a la fecha de inscripción']],
  [{ fecha_vencimiento: '2028-12-21' }, []],
  [
    { fecha_vencimiento: '2028-12-22' },
    ['El vencimiento está a más de dos años: ¿un error en el año? Se importará tal cual'],
  ],
  [{ tipo_membresia: 'Mensualidád' }, ['El tipo de membresía no existe en el sistema']],
  [{ monto_descuento: '$519.00' }, []],
  [{ monto_descuento: 519.01 }, ['El monto de descuento no puede ser mayor al precio de la membresía']],
  [{ monto_descuento: -1 }, ['El monto de descuento debe ser un número válido mayor o igual a 0']],
  [{ monto_descuento: '1.200,50' }, ['El monto de descuento debe ser un número válido mayor o igual a 0']],
  [{ monto_descuento: '9,999', tipo_membresia: 'Otra' }, ['El tipo de membresía no existe en el sistema']],
  [{ metodo_pago: 'Débito' }, ['El método de pago debe ser EFECTIVO, TARJETA o TRANSFERENCIA']],
])('%j', (changes, expected) => {
  // Compares the whole list, so an additional message fails the case too.
  expect(messagesOf(check(changes))).toEqual(expected);
});

test('a refused amount stays refused while other fields are edited, until another amount is typed', () => {
  const refused = check({ monto_descuento: '05,000' });
  // The refused amount has to travel in the record itself: spreading the row carries it into the
  // second validation, although another field was edited.
  const edited = validateRowRecord({ ...refused, direccion: 'Calle 1' }, PLANS, context());
  expect(messagesOf(edited)).toEqual(['El monto de descuento debe ser un número válido mayor o igual a 0']);
  // Clearing `montoRechazado` stands for typing another amount.
  expect(validateRowRecord({ ...edited, montoRechazado: undefined }, PLANS, context()).status).toBe('valid');
});

test('a phone that the spreadsheet rounded is refused until it is typed, whatever else is edited', () => {
  // Nine significant digits for a number of ten: the last digit is lost, so the phone can't be
  // restored from the cell. The second form has blanks, a decimal comma and a small "e".
  for (const telefono of ['4.42333001E+09', ' 4,42333001e+9 ']) {
    const refused = check({ telefono });
    const edited = validateRowRecord({ ...refused, direccion: 'Calle 1' }, PLANS, context());
    for (const row of [refused, edited])
      expect(messagesOf(row)).toEqual(['El teléfono debe tener entre 10 y 15 dígitos']);
    // The same digits pass once they are typed out.
    expect(validateRowRecord({ ...edited, telefono: '4423330010' }, PLANS, context()).status).toBe('valid');
  }
});

test('of two plans with one name the chosen one stays, as long as the row has that name', () => {
  // 301 is above the price of the chosen plan, 300, but below the 519 of its namesake. The error
  // below therefore shows that the chosen plan was the one compared.
  const chosen = { ...check({}), membershipId: 'otra-mensual', montoDescuento: 301 };
  expect(validateRowRecord(chosen, PLANS, context())).toMatchObject({ membershipId: 'otra-mensual', status: 'error' });
  // No plan is called "Anual", so the earlier choice must not survive the new name.
  const renamed = validateRowRecord({ ...chosen, tipoMembresia: 'Anual' }, PLANS, context());
  expect(renamed.membershipId).toBeUndefined();
});

const ANA = { memberNumber: '12', nombre: 'ANA RUIZ' };

// Each case gives a title, what the server says about the row and all the messages expected, in
// order.
test.each<[string, RowClassification, string[]]>([
  [
    'who is a member already',
    { estado: 'socio', socio: ANA },
    ['Ya es socio de este gimnasio (dado de alta por otra vía): no se importará (socio 12 · ANA RUIZ)'],
  ],
  [
    'whose e-mail it is, when that is somebody else',
    { estado: 'correo-de-otro', socio: ANA },
    [
      'El correo es de un socio con otro nombre. Si es otra persona (un hijo, por ejemplo), quítale el correo a la fila, o ponle otro; si es la misma, quita la fila (socio 12 · ANA RUIZ)',
    ],
  ],
  [
    'what an earlier import left half done',
    { estado: 'importada', socio: ANA, seCompletara: true },
    ['Ya se importó antes (socio 12 · ANA RUIZ): se importó a medias (el socio, sin su membresía): se completará'],
  ],
  [
    'a namesake with another e-mail, and the phone of somebody who left',
    { estado: 'nueva', nombreDe: ANA, telefonoDe: { ...ANA, deBaja: true } },
    [
      'Ya hay un socio con este nombre y otro correo: revisa que no sea la misma persona (socio 12 · ANA RUIZ)',
      'El teléfono lo tuvo un socio dado de baja: si es la misma persona, se dará de alta de nuevo, como socio nuevo',
    ],
  ],
])('the review names %s', (_, classification, expected) => {
  // The 7 is both the number of the row and the key of its classification; if they differed, the
  // classification wouldn't be found.
  expect(messagesOf(validateMemberRow(ROW, 7, PLANS, context([[7, classification]])))).toEqual(expected);
});

/**
 * `__fila` is the row's number in the file: the headers take row 1, so the first data row is 2.
 */
const sheetOf = (rows: object[]): FilaDeExcel[] => rows.map((row, at) => ({ ...ROW, ...row, __fila: at + 2 }));
const codesOf = (rows: readonly MemberImportRow[]) => rows.map(({ errors }) => errors.map(({ codigo }) => codigo));

test('a row that repeats an earlier one is marked, unless that one will not be imported', () => {
  // Rows 2 to 8 of the file; those without an e-mail of their own take that of `ROW`. Row 3
  // repeats the e-mail of row 2. Rows 4 and 5 repeat its name, whatever the case, accents and
  // blanks: one with another e-mail, one with none. Rows 6 and 8 repeat rows 3 and 7, which are
  // refused themselves, so both stay unmarked.
  const sheet = sheetOf([
    { nombre: 'Íñigo Paz' },
    { nombre: 'Otra Persona' },
    { nombre: 'INIGO  PAZ', email: 'inigo@correo.example' },
    { nombre: 'iñigo paz', email: '' },
    { nombre: 'Otra Persona', email: 'otra@correo.example' },
    { nombre: 'Sin Plan', email: 'x@correo.example', tipo_membresia: 'Ninguno' },
    { nombre: 'Sin Plan', email: 'x@correo.example' },
  ]);
  const rows = validateMemberRows(sheet, PLANS, context());
  expect(codesOf(rows)).toEqual([
    [],
    ['correo-repetido-en-archivo'],
    ['nombre-de-otra-fila'],
    ['persona-repetida-en-archivo'],
    [],
    [undefined],
    [],
  ]);
  // The message names the row by its number in the file, 2, not by its index.
  expect(rows[1]!.errors[0]!.message).toBe('Email duplicado en el archivo (fila 2)');
  // With nothing to change, the same array comes back, not an equal copy.
  expect(markFileDuplicates(rows)).toBe(rows);

  // Removing a row frees those that repeated it: row 3 loses its mark, and row 5 now repeats row 4
  // instead of row 2.
  const withoutTheFirst = markFileDuplicates(rows.slice(1));
  expect(codesOf(withoutTheFirst).slice(0, 3)).toEqual([[], [], ['persona-repetida-en-archivo']]);

  const skipped: RowClassification = { estado: 'importada', motivoDeOmision: 'already-imported' };
  // Row 2 was imported before and will be skipped, so row 3, with the same e-mail, is no duplicate
  // this time.
  const again = validateMemberRows(sheet.slice(0, 2), PLANS, context([[2, skipped]]));
  expect(again.map(({ status }) => status)).toEqual(['warning', 'valid']);
});
