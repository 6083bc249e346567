/** Names the columns of a sheet by their headings, which may be empty or repeated. */
export function distinctKeys(headers: readonly string[]): string[] {
  const keys = new Set<string>();
  const repeats = new Map<string, number>();
  for (const header of headers) {
    const base = header === '' ? '__EMPTY' : header;
    let key = base;
    while (keys.has(key)) {
      repeats.set(base, (repeats.get(base) ?? 0) + 1);
      key = `${base}_${repeats.get(base)}`;
    }
    keys.add(key);
  }
  return [...keys];
}
