/** The options of a multiple choice: their groups, and which of them are still to be had. */

export interface MultiSelectOption {
  value: string;
  label: string;
  disabled?: boolean;
  /** Whatever the options may be grouped by. */
  [field: string]: unknown;
}

export type OptionGroups = Record<string, MultiSelectOption[]>;

export function groupOptions(options: readonly MultiSelectOption[], groupBy?: string): OptionGroups {
  const groups: OptionGroups = {};
  for (const option of options) {
    const group = groupBy ? option[groupBy] : undefined;
    (groups[typeof group === 'string' ? group : ''] ??= []).push(option);
  }
  return groups;
}

/** Groups that lose their last option stay. */
export function withoutSelectedOptions(groups: OptionGroups, selected: readonly MultiSelectOption[]): OptionGroups {
  const taken = new Set(selected.map((option) => option.value));
  return Object.fromEntries(
    Object.entries(groups).map(([name, options]) => [
      name,
      structuredClone(options.filter((option) => !taken.has(option.value))),
    ]),
  );
}

export const groupsHaveValue = (groups: OptionGroups, options: readonly MultiSelectOption[]): boolean =>
  Object.values(groups).some((group) => group.some((held) => options.some((option) => option.value === held.value)));
