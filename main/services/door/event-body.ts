/** Finds the event in a terminal's post, which is JSON or multipart with pictures. Its Content-Type isn't reliable. */
import type { TerminalEventNotification } from './terminal-event';

const LINE_END = '\r\n';
const HEADERS_END = '\r\n\r\n';
/** With the two dashes in front; the standard allows 70 characters. A search for a longer one could take minutes. */
const BOUNDARY_MAX_BYTES = 72;
/** Terminals send the event and a picture or two. Millions of empty parts would keep the desk busy. */
const PARTS_MAX = 100;
/** Without its pictures an event has less than 2 kB. Megabytes of valid JSON would keep the desk busy for seconds. */
const EVENT_MAX_BYTES = 64 * 1024;

/** The first balanced object. Terminals write boundaries and stray text around it. */
function extractJsonObject(body: Buffer): string {
  const start = body.indexOf('{');
  if (start < 0) throw new Error('No JSON found in multipart body');
  const text = body.toString('utf8', start, start + EVENT_MAX_BYTES);
  let depth = 0;
  let isInString = false;
  for (let index = 0; index < text.length; index++) {
    const character = text[index];
    if (character === '"') isInString = !isInString;
    else if (isInString) index += character === '\\' ? 1 : 0;
    else if (character === '{') depth += 1;
    else if (character === '}' && --depth === 0) return text.slice(0, index + 1);
  }
  throw new Error('Unterminated JSON object in multipart body');
}

/** Cut by bytes: a picture is no valid UTF-8, so positions in the decoded text would be off. */
function jsonPartOf(body: Buffer): Buffer | null {
  const boundaryEnd = body.subarray(0, BOUNDARY_MAX_BYTES + LINE_END.length).indexOf(LINE_END);
  if (body.toString('latin1', 0, 2) !== '--' || boundaryEnd < 0) return null;
  const boundary = body.subarray(0, boundaryEnd);
  for (let partStart = 0, part = 0; partStart >= 0 && part < PARTS_MAX; part++) {
    const headersEnd = body.indexOf(HEADERS_END, partStart);
    if (headersEnd < 0) break;
    const contentStart = headersEnd + HEADERS_END.length;
    const nextPart = body.indexOf(boundary, contentStart);
    if (body.toString('latin1', partStart, headersEnd).toLowerCase().includes('application/json'))
      return body.subarray(contentStart, nextPart < 0 ? undefined : nextPart);
    partStart = nextPart;
  }
  return null;
}

const extractEventJson = (body: Buffer): string => extractJsonObject(jsonPartOf(body) ?? body);

/** Far above what a terminal sends. Texts stay in memory, and a few huge ones would push a day out of the audit log. */
const TEXT_MAX_LENGTH = 256;
const WHOLE_EVENT_MAX_LENGTH = 2048;

const text = (value: unknown) => (typeof value === 'string' && value.length <= TEXT_MAX_LENGTH ? value : undefined);
const number = (value: unknown) => (typeof value === 'number' ? value : undefined);

/** Anybody may post, so a field of another type or size than the expected one counts as absent. */
export function parseTerminalEvent(body: Buffer): TerminalEventNotification {
  const json = extractEventJson(body);
  const keepsOtherFields = json.length <= WHOLE_EVENT_MAX_LENGTH;
  const sent = JSON.parse(json) as Record<string, unknown>;
  const inner = sent.AccessControllerEvent;
  const access = typeof inner === 'object' && inner !== null ? (inner as Record<string, unknown>) : undefined;
  return {
    ...(keepsOtherFields && sent),
    ipAddress: text(sent.ipAddress),
    dateTime: text(sent.dateTime),
    eventType: text(sent.eventType),
    AccessControllerEvent: access && {
      ...(keepsOtherFields && access),
      majorEventType: number(access.majorEventType),
      subEventType: number(access.subEventType),
      employeeNoString: text(access.employeeNoString),
      serialNo: number(access.serialNo),
      frontSerialNo: number(access.frontSerialNo),
      currentVerifyMode: text(access.currentVerifyMode),
      deviceName: text(access.deviceName),
    },
  };
}
