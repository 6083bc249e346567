/** Lists of which the user ticks any number of entries. */

/** The list without the value, or with it at the end. */
export const toggled = (chosen: readonly string[], value: string): string[] =>
  chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value];

/** A list as it was stored, and what the user made of it. */
export interface ListEdit {
  from: readonly string[];
  to: readonly string[];
}

/** What is stored now with what the user ticked and unticked: another desk may have changed other entries meanwhile. */
export function withEdit(stored: readonly string[], edit: ListEdit | null): string[] {
  const { from, to } = edit ?? { from: [], to: [] };
  const kept = stored.filter((value) => to.includes(value) || !from.includes(value));
  return [...kept, ...to.filter((value) => !from.includes(value) && !stored.includes(value))];
}
