/** Reviewing by keyboard: which key decides, and which request comes next. */

interface Identified {
  id: string;
}

/** What was selected stays selected; once it is gone, the one that followed it, or else the nearest before it. */
export function nextSelectedRequest(
  previous: readonly Identified[],
  current: readonly Identified[],
  selectedId: string | null,
): string | null {
  const left = new Set(current.map(({ id }) => id));
  if (selectedId !== null && left.has(selectedId)) return selectedId;
  const place = previous.findIndex(({ id }) => id === selectedId);
  const isLeft = ({ id }: Identified) => left.has(id);
  const neighbour =
    place === -1 ? undefined : (previous.slice(place + 1).find(isLeft) ?? previous.slice(0, place).findLast(isLeft));
  return (neighbour ?? current[0])?.id ?? null;
}

/** Marks the area in which the keys work. */
export const REVIEW_AREA = { 'data-rockola-revision': '' };

const TYPED_IN = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';
const OVERLAYS = '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]';
/** Notices are dialogs too, but they hold nobody up; nor does a dialog that is fading away. */
const NOT_IN_THE_WAY = '[data-toasts], [data-closed], [aria-hidden="true"]';
const HEARD_IN = '[data-rockola-revision], [role="tablist"]';

type PressedKey = Pick<KeyboardEvent, 'key' | 'altKey' | 'ctrlKey' | 'metaKey' | 'repeat' | 'target'>;

export function reviewShortcut(
  { key, altKey, ctrlKey, metaKey, repeat, target }: PressedKey,
  { apagado, capaAbierta }: { apagado: boolean; capaAbierta: boolean },
): 'aprobar' | 'rechazar' | undefined {
  if (apagado || capaAbierta || altKey || ctrlKey || metaKey || repeat) return undefined;
  if (!(target instanceof Element) || target.closest(`${TYPED_IN}, ${OVERLAYS}`)) return undefined;
  if (target !== target.ownerDocument.body && !target.closest(HEARD_IN)) return undefined;
  return ({ a: 'aprobar', r: 'rechazar' } as const)[key.toLowerCase()];
}

/** Whether something lies over the page that takes the keys for itself. */
export const isOverlayOpen = (page: Document): boolean =>
  [...page.querySelectorAll(`${OVERLAYS}, dialog[open], [aria-modal="true"]`)].some(
    (overlay) => !overlay.closest(NOT_IN_THE_WAY) && overlay.checkVisibility({ visibilityProperty: true }),
  );
