/** Reads and changes single elements of a terminal's XML. An element with attributes is never matched. */

export const XML_HEADERS = { 'Content-Type': 'application/xml' };

/**
 * Where the content of the first element of that name stands. Not by one expression: after each opening tag it would
 * search the rest of the text again for the end.
 */
function contentOf(text: string, tag: string): [from: number, to: number] | null {
  const opening = text.indexOf(`<${tag}>`);
  const from = opening + tag.length + 2;
  const to = opening < 0 ? -1 : text.indexOf(`</${tag}>`, from);
  return to < 0 ? null : [from, to];
}

export function xmlField(text: string, tag: string): string | null {
  const at = contentOf(text, tag);
  return at && text.slice(...at).trim();
}

/** The elements of an answer by name; a missing one, and all of an answer that isn't text, are empty. */
export const xmlFields = <Tag extends string>(answer: unknown, tags: readonly Tag[]) =>
  Object.fromEntries(
    tags.map((tag) => [tag, (typeof answer === 'string' ? xmlField(answer, tag) : null) ?? '']),
  ) as Record<Tag, string>;

/** Changes only the first element of that name, and adds none. */
function changeXmlField(text: string, tag: string, change: (content: string) => string): string {
  const at = contentOf(text, tag);
  return at ? text.slice(0, at[0]) + change(text.slice(...at)) + text.slice(at[1]) : text;
}

export const replaceXmlField = (text: string, tag: string, value: string): string =>
  changeXmlField(text, tag, () => value);

export const replaceXmlFields = (text: string, values: Record<string, string>): string =>
  Object.entries(values).reduce((changed, [tag, value]) => replaceXmlField(changed, tag, value), text);

export const gatewayField = (text: string): string | null =>
  xmlField(xmlField(text, 'DefaultGateway') ?? '', 'ipAddress');

export const replaceGatewayField = (text: string, gateway: string): string =>
  changeXmlField(text, 'DefaultGateway', (block) => replaceXmlField(block, 'ipAddress', gateway));
