/*
 * Builds terminal posts byte by byte, parses them and compares the result with the event that went
 * in. Plain and multipart bodies come first, then broken, oversized and mistyped ones, which must
 * fail with a given message or lose fields.
 */
import { expect, it } from 'vitest';
import { parseTerminalEvent } from './event-body';

const JSON_TEXT = '{"eventType":"añejo","AccessControllerEvent":{"deviceName":"Puerta }\\" {{ \\\\"}}';
const part = (type: string, content: Buffer | string) =>
  Buffer.concat([`--cut\r\nContent-Type: ${type}\r\n\r\n`, content, '\r\n'].map((piece) => Buffer.from(piece)));
// Braces, and bytes that decode to fewer or more characters than they are.
const picture = part('image/jpeg', Buffer.from([0xff, 0xd8, 0x7b, 0x22, 0xc3, 0xb1, 0xc3, 0xb1, 0x7d]));

// The last row has no part of type application/json, so the whole body is searched from its first
// brace.
it.each([
  ['text around the object', Buffer.from(`noise ${JSON_TEXT} } more`)],
  ['a picture before it', Buffer.concat([picture, part('Application/JSON', JSON_TEXT), Buffer.from('--cut--')])],
  [
    'a large picture before it',
    Buffer.concat([part('image/jpeg', Buffer.alloc(1_000_000, '{')), part('application/json', JSON_TEXT)]),
  ],
  ['no boundary after it', Buffer.concat([picture, picture, part('application/json', JSON_TEXT)])],
  ['a part without its type', part('text/plain', JSON_TEXT)],
])('finds an event with braces in its texts and %s', (_, body) => {
  expect(parseTerminalEvent(body)).toEqual(JSON.parse(JSON_TEXT));
});

// In the second row the braces within the text don't count: the depth goes 1, 2 and back only to
// 1.
it.each([
  ['--cut', 'No JSON found in multipart body'],
  ['{"a":{"b":"}}"}', 'Unterminated JSON object in multipart body'],
])('refuses %s', (body, message) => {
  expect(() => parseTerminalEvent(Buffer.from(body))).toThrow(message);
});

it('reads a body that repeats a boundary of any length only once', () => {
  // No line end comes within the first 74 bytes, so this line of 512,001 characters is never
  // searched for as a boundary.
  const line = `${'-'.repeat(256_000)}x${'-'.repeat(256_000)}\r\n\r\n`;
  expect(() => parseTerminalEvent(Buffer.from(line + '-'.repeat(2_000_000)))).toThrow('No JSON found');
});

it('takes a field of the wrong type as absent', () => {
  const sent = { ipAddress: {}, dateTime: 5, AccessControllerEvent: { subEventType: 'constructor', deviceName: [] } };
  // Absent fields come back as undefined, which toEqual treats like a missing key.
  expect(parseTerminalEvent(Buffer.from(JSON.stringify(sent)))).toEqual({ AccessControllerEvent: {} });
});

const eventWith = (text: string) =>
  Buffer.from(
    JSON.stringify({
      ipAddress: text,
      text,
      AccessControllerEvent: { subEventType: 38, employeeNoString: text, text },
    }),
  );

// Four texts of 10,000 make about 40 kB: little enough to be parsed, but over the 2,048 characters
// up to which unknown fields are kept.
it('keeps nothing of a long event but its usable fields', () => {
  expect(parseTerminalEvent(eventWith('x'.repeat(10_000)))).toEqual({ AccessControllerEvent: { subEventType: 38 } });
});

it('refuses a huge event before it parses it', () => {
  expect(() => parseTerminalEvent(eventWith('x'.repeat(1_000_000)))).toThrow('Unterminated JSON object');
});
