/** What a test file opened and no test closes. The next files of the worker would run beside it. */
const ends = new Set<() => void>();

export function endsWithTheFile(end: () => void): void {
  ends.add(end);
}

export function endFile(): void {
  for (const end of ends) end();
  ends.clear();
}
