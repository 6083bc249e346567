/*
 * Checks the text helpers with tables of input and expected output. Phones are formatted and then
 * reduced to digits again, folios are composed and taken apart, and WhatsApp addresses are parsed
 * back with URL, so these checks cover both directions. The tests share no state and can run in
 * any order.
 */
import { expect, test } from 'vitest';
import { EMAIL_SHAPE } from './email';
import {
  composeFolio,
  FOLIO_PAD,
  FOLIO_PAD_WIDE,
  folioNumber,
  folioPrefix,
  folioSeries,
  purchaseOrderFolio,
} from './folios';
import { formatPhone, phoneDigits } from './phone';
import { whatsappChatUrl, whatsappNumber, whatsappShareUrl, WHATSAPP_TEMPLATES } from './whatsapp';

// A prefix is dropped only when ten digits remain behind it: +52 55 1234 5678 loses its 52, while
// 5255123456 has just ten digits and keeps them all. 01 442 123 456 would be left with nine, so
// its first ten digits show as (014) 421 2345.
test.each([
  ['', ''],
  ['sin número', ''],
  ['555', '(555'],
  ['5551', '(555) 1'],
  ['5551234', '(555) 123 4'],
  ['(555) 123 4567', '(555) 123 4567'],
  ['555-123-4567 89', '(555) 123 4567'],
  ['+52 55 1234 5678', '(551) 234 5678'],
  ['+52 1 55 1234 5678', '(551) 234 5678'],
  ['5255123456', '(525) 512 3456'],
  ['01 800 123 4567', '(800) 123 4567'],
  ['044 442 123 4567', '(442) 123 4567'],
  ['045 (442) 123-4567', '(442) 123 4567'],
  ['01 442 123 456', '(014) 421 2345'],
  ['044 442 123 456', '(044) 442 1234'],
  ['55 1234 5678 044', '(551) 234 5678'],
])('the phone %j shows as %j', (text, shown) => {
  expect(formatPhone(text)).toBe(shown);
  // The shown form must yield the same digits as the typed one, or a phone would change on being
  // read again.
  expect(phoneDigits(shown)).toBe(phoneDigits(text));
});

test.each([
  ['ana@gym.mx', true],
  ['a@b.c', true],
  ['a@..c', true],
  ['a@.c', false],
  ['a@b.', false],
  ['a@b', false],
  ['a b@c.d', false],
  ['a@b@c.d', false],
])('%s passes for an e-mail address: %s', (text, passes) => expect(EMAIL_SHAPE.test(text)).toBe(passes));

// The last @ makes the match fail at the very end, which is where a backtracking pattern would
// take longest; the test's time limit is what catches one.
test('a million dots after the at sign are read once', () => {
  expect(EMAIL_SHAPE.test(`a@a${'.a'.repeat(500_000)}@`)).toBe(false);
});

test('folios are composed and read back', () => {
  expect([
    folioPrefix('GDL', 2025),
    folioPrefix(' MTY ', 2031),
    folioPrefix('  ', 2025),
    folioPrefix(null, 2025),
  ]).toEqual(['GDL-25', 'MTY-31', '2025', '2025']);
  expect(composeFolio('GDL-25', 1, FOLIO_PAD)).toBe('GDL-25-00001');
  expect(composeFolio('GDL', 1_234_567, FOLIO_PAD_WIDE)).toBe('GDL-1234567');
  // A bare 00017 still has a number, while a tail with anything but digits gives null and not a
  // partial 17.
  expect(['GDL-25-00017', '00017', 'GDL-25-', 'GDL-25-17a', 'GDL-25-1.5', ''].map(folioNumber)).toEqual([
    17,
    17,
    null,
    null,
    null,
    null,
  ]);
  expect(['GDL-25-00017', '00017', '-17'].map(folioSeries)).toEqual(['GDL-25', null, null]);
  expect([7, '7', 12_345, 0, -3, 2.5, '', null, 'abc'].map(purchaseOrderFolio)).toEqual([
    'P-0007',
    'P-0007',
    'P-12345',
    ...Array.from({ length: 6 }, () => ''),
  ]);
});

test('WhatsApp gets the whole text, and the country code where it is missing', () => {
  expect(['(55) 1234-5678', '+52 55 1234 5678', '1234 5678', ''].map(whatsappNumber)).toEqual([
    '525512345678',
    '525512345678',
    '12345678',
    '',
  ]);
  // Unencoded, the & and the # would each cut the text short.
  const text = 'Año nuevo & más?\n#1';
  for (const address of [whatsappChatUrl('5512345678', text), whatsappShareUrl(text)])
    expect(new URL(address).searchParams.get('text')).toBe(text);
});

test('a maintenance request names its equipment and signs with what is known', () => {
  const request = WHATSAPP_TEMPLATES.MAINTENANCE_REQUEST;
  expect(request('Luis', ['• Caminadora'], {})).toBe('Hola Luis, necesitamos revisar este equipo:\n\n• Caminadora');
  expect(request('Luis', ['• A', '• B'], { branchName: 'Centro', date: '5 de marzo de 2025' })).toBe(
    'Hola Luis, necesitamos revisar estos equipos:\n\n• A\n\n• B\n\nSucursal: Centro · 5 de marzo de 2025',
  );
});
