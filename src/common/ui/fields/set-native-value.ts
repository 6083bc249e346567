import { markText } from './marked-number';

export type TextControl = HTMLInputElement | HTMLTextAreaElement;

const isTextControl = (target: EventTarget | null): target is TextControl =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;

/** The types of an input in which a key is a command, not text. */
const WITHOUT_TEXT = ['button', 'checkbox', 'file', 'radio', 'range', 'reset', 'submit'];

export const isTypingField = (target: EventTarget | null): target is TextControl =>
  isTextControl(target) && !WITHOUT_TEXT.includes(target.type);

/**
 * Writes into a field as if the user had typed: React and form libraries hear an ordinary change event, whether they
 * control the value or only read it.
 */
export function setNativeValue(field: TextControl, value: string): void {
  const { prototype } = field instanceof HTMLInputElement ? HTMLInputElement : HTMLTextAreaElement;
  Object.getOwnPropertyDescriptor(prototype, 'value')?.set?.call(field, value);
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

/** What a field held before keys that don't belong there, to be put back with `restoreField`. */
export interface FieldSnapshot {
  field: TextControl;
  value: string;
  selection: [start: number | null, end: number | null];
}

export const snapshotOf = (field: TextControl): FieldSnapshot => ({
  field,
  value: field.value,
  selection: [field.selectionStart, field.selectionEnd],
});

const FOCUS_CHANGES = ['blur', 'focusout', 'focus', 'focusin'];
const hide = (event: Event) => event.stopImmediatePropagation();

/** A date field has its caret in the day, the month or the year, and goes back to the first only when it gets the focus. */
function returnToFirstPart(field: TextControl): void {
  if (field !== document.activeElement) return;
  // To the page, the user has not left the field.
  for (const type of FOCUS_CHANGES) addEventListener(type, hide, true);
  field.blur();
  field.focus();
  for (const type of FOCUS_CHANGES) removeEventListener(type, hide, true);
}

export function restoreField({ field, value, selection }: FieldSnapshot): void {
  if (!field.isConnected) return;
  setNativeValue(field, value);
  if (field.type === 'date') return returnToFirstPart(field);
  // The browser doesn't tell what was selected in a number. The next digit replaces it, as after Tab.
  if (field.type === 'number') return markText(field);
  // An e-mail field has none.
  if (selection[0] !== null) field.setSelectionRange(...selection);
}
