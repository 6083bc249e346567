/** Orders version texts as SemVer 2.0.0 does, with a leading "v" and missing numbers allowed. */

const VERSION =
  /^v?(\d+)(?:\.(\d+))?(?:\.(\d+))?(?:-([0-9a-z-]+(?:\.[0-9a-z-]+)*))?(?:\+[0-9a-z-]+(?:\.[0-9a-z-]+)*)?$/i;

const isNumber = (identifier: string) => /^\d+$/.test(identifier);

function compareIdentifiers(a: string, b: string): number {
  if (isNumber(a) && isNumber(b)) return Number(a) - Number(b);
  if (isNumber(a) !== isNumber(b)) return isNumber(a) ? -1 : 1;
  return a < b ? -1 : Number(a > b);
}

/** Below 0 when `a` is older, above 0 when it is newer; NaN when either is no version. */
export function compararVersiones(a: string, b: string): number {
  const [left, right] = [VERSION.exec(a.trim()), VERSION.exec(b.trim())];
  if (!left || !right) return Number.NaN;
  for (const part of [1, 2, 3]) {
    const difference = Number(left[part] ?? 0) - Number(right[part] ?? 0);
    if (difference !== 0) return difference;
  }
  const [before, after] = [left[4]?.split('.') ?? [], right[4]?.split('.') ?? []];
  // A release is newer than its prereleases.
  if (before.length === 0 || after.length === 0) return after.length - before.length;
  for (const [position, identifier] of before.slice(0, after.length).entries()) {
    const difference = compareIdentifiers(identifier, after[position]!);
    if (difference !== 0) return difference;
  }
  return before.length - after.length;
}
