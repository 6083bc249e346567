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

export function restoreField({ field, value, selection }: FieldSnapshot): void {
  if (!field.isConnected) return;
  setNativeValue(field, value);
  try {
    field.setSelectionRange(...selection);
  } catch {
    // Number and date fields have no selection.
  }
}
