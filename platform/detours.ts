/**
 * Names that no name server knows and where they lead: the demo's storage has an https name like any gym's, but answers
 * on this computer. An installed desk takes no detours.
 */

/** By origin: { "https://archivos.example": "http://127.0.0.1:4600" }. */
export type Detours = Readonly<Record<string, string>>;

export function readDetours(setting: string | undefined): Detours {
  const pairs = (setting ?? '').split(',').map((pair) => pair.split('='));
  return Object.fromEntries(pairs.filter((pair) => pair.length === 2 && pair.every((origin) => URL.canParse(origin))));
}

/** Where a request for the address goes. */
export function followDetour(address: string, detours: Detours): string {
  const { origin, pathname, search } = new URL(address);
  const target = detours[origin];
  return target ? target + pathname + search : address;
}
