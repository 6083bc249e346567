/**
 * What this version knows of the server's codes, such as a status: their names, their colours. A newer server may send
 * others. They show as they are, and nothing is charged or given by them.
 */
type ByCode<Fact> = Readonly<Partial<Record<string, Fact>>>;

/** Undefined for a code that this version doesn't know. */
export const factOf = <Fact>(facts: ByCode<Fact>, code: string | null | undefined): Fact | undefined =>
  Object.hasOwn(facts, code ?? '') ? facts[code!] : undefined;

export const labelOf = (labels: ByCode<string>, code: string | null | undefined): string =>
  factOf(labels, code) ?? code ?? '';

export const isOneOf = <Code extends string>(codes: readonly Code[], code: string | null | undefined): code is Code =>
  codes.includes(code as Code);

/** The choices of a filter. */
export const optionsOf = (labels: Readonly<Record<string, string>>): { value: string; label: string }[] =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

/** The choices of a form, by code. A stored one that is unknown here stays among them, so that it can be kept. */
export const choicesWith = (
  labels: ByCode<string>,
  stored: string | null | undefined,
): [code: string, label: string][] =>
  Object.entries({ ...labels, ...(stored && { [stored]: labelOf(labels, stored) }) }) as [string, string][];
