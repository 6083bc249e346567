/** A list of which the user ticks any number of entries: as it was stored, and what the user made of it. */
export interface ListEdit<Entry> {
  from: readonly Entry[];
  to: readonly Entry[];
}

/** What is stored now with what the user ticked and unticked: another desk may have changed other entries meanwhile. */
export function withEdit<Entry>(stored: readonly Entry[], edit: ListEdit<Entry> | null): Entry[] {
  const { from, to } = edit ?? { from: [], to: [] };
  const kept = stored.filter((value) => to.includes(value) || !from.includes(value));
  return [...kept, ...to.filter((value) => !from.includes(value) && !stored.includes(value))];
}

/** The same of an object: the entries that were changed here since any `earlier` version, and the others as stored now. */
export function withStoredEntries<Value extends object>(stored: Value, typed: Value, earlier: readonly Value[]): Value {
  const isChanged = (entry: keyof Value) =>
    earlier.some((before) => JSON.stringify(typed[entry]) !== JSON.stringify(before[entry]));
  const entries = Object.keys({ ...stored, ...typed }) as (keyof Value)[];
  return Object.fromEntries(
    entries
      .map((entry) => [entry, (isChanged(entry) ? typed : stored)[entry]] as const)
      .filter(([, value]) => value !== undefined),
  ) as Value;
}
