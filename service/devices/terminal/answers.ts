/** The forms of a terminal's answers. */

export interface TerminalAnswer {
  status: number;
  /** A text is XML. */
  body: object | string;
}

/** Thrown by a route. */
export class Refusal extends Error {
  readonly answer: TerminalAnswer;

  constructor(status: number, statusCode: number, subStatusCode: string, errorMsg = subStatusCode) {
    super(subStatusCode);
    const statusString = statusCode === 4 ? 'Invalid Operation' : 'Invalid Content';
    this.answer = { status, body: { statusCode, statusString, subStatusCode, errorMsg } };
  }
}

/** Refuses the request, naming the field, unless the condition holds. */
export function need(condition: unknown, field: string): asserts condition {
  if (!condition) throw new Refusal(400, 6, 'badParameters', field);
}

export const OK = { statusCode: 1, statusString: 'OK', subStatusCode: 'ok' };

const escape = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

export const elements = (fields: object): string =>
  Object.entries(fields)
    .map(
      ([tag, value]) =>
        `<${tag}>${typeof value === 'object' ? `\n${elements(value)}` : escape(String(value))}</${tag}>\n`,
    )
    .join('');

export const xmlDocument = (root: string, fields: object): string =>
  `<?xml version="1.0" encoding="UTF-8"?>\n<${root} version="2.0">\n${elements(fields)}</${root}>\n`;

export const XML_OK = xmlDocument('ResponseStatus', OK);

/** The content of the first element of that name. */
export const elementOf = (xml: string, tag: string): string | undefined =>
  new RegExp(`<${tag}(?: [^>]*)?>([^]*?)</${tag}>`).exec(xml)?.[1]!.trim();
