/** Reads and changes single elements of a terminal's XML. An element with attributes is never matched. */

export const XML_HEADERS = { 'Content-Type': 'application/xml' };

const element = (tag: string) => new RegExp(`<${tag}>([^]*?)</${tag}>`);

export const xmlField = (text: string, tag: string): string | null => element(tag).exec(text)?.[1]!.trim() ?? null;

/** The elements of an answer by name; a missing one, and all of an answer that isn't text, are empty. */
export const xmlFields = <Tag extends string>(answer: unknown, tags: readonly Tag[]) =>
  Object.fromEntries(
    tags.map((tag) => [tag, (typeof answer === 'string' ? xmlField(answer, tag) : null) ?? '']),
  ) as Record<Tag, string>;

/** Changes only the first element of that name, and adds none. A function keeps "$&" in the value literal. */
export const replaceXmlField = (text: string, tag: string, value: string): string =>
  text.replace(element(tag), () => `<${tag}>${value}</${tag}>`);

export const replaceXmlFields = (text: string, values: Record<string, string>): string =>
  Object.entries(values).reduce((changed, [tag, value]) => replaceXmlField(changed, tag, value), text);

export const gatewayField = (text: string): string | null =>
  xmlField(xmlField(text, 'DefaultGateway') ?? '', 'ipAddress');

export const replaceGatewayField = (text: string, gateway: string): string =>
  text.replace(element('DefaultGateway'), (block) => replaceXmlField(block, 'ipAddress', gateway));
