/** Whether the user changed something that isn't saved. What the program fills in by itself doesn't count. */
import { createContext, use, useLayoutEffect, useRef } from 'react';
import { useLatestRef } from '../hooks/use-latest-ref';

const NOTHING = '""';

/** By field. Nothing is the same in all its forms: a field that was emptied again may hold null or an empty text. */
const textsOf = (values: object): Record<string, string> =>
  Object.fromEntries(
    Object.entries(values).map(([field, value]) => [
      field,
      JSON.stringify(value ?? '', (_key, part: unknown) => {
        if (part instanceof Blob) return [part.size, part instanceof File && [part.name, part.lastModified]];
        return part instanceof Set || part instanceof Map ? [...part] : part;
      }) ?? NOTHING,
    ]),
  );

export interface UserChanges {
  /** `except`: fields that aren't lost. */
  hasChanges: (except?: readonly string[]) => boolean;
  /** Called before each action of the user, by the element around the fields: `<div {...beforeUse(noteUse)}>`. */
  noteUse: () => void;
  /** Whether the user has done anything yet. */
  isUsed: () => boolean;
  /** Everything is saved, or is filled in anew. */
  forget: () => void;
}

/** `read` gives what the user edits, by field. What is stored follows the record while it is edited. */
export function useUserChanges(read: () => object, readStored: () => object = () => ({})): UserChanges {
  /** When the user's first action began, which is later than most of what the program fills in. */
  const untouched = useRef<Record<string, string> | null>(null);
  return {
    noteUse() {
      untouched.current ??= textsOf(read());
    },
    isUsed: () => untouched.current !== null,
    hasChanges(except = []) {
      const before = untouched.current;
      if (!before) return false;
      const stored = textsOf(readStored());
      return Object.entries(textsOf(read())).some(
        ([field, text]) => !except.includes(field) && text !== (before[field] ?? NOTHING) && text !== stored[field],
      );
    },
    forget() {
      untouched.current = null;
    },
  };
}

export const beforeUse = (noteUse: () => void) => ({
  onPointerDownCapture: noteUse,
  onKeyDownCapture: noteUse,
  onInputCapture: noteUse,
  onClickCapture: noteUse,
  onDropCapture: noteUse,
});

export interface DialogEdits {
  /** Returns how to end it. */
  register: (form: { readonly current: UserChanges }) => () => void;
  /** Called by the dialog's panel before each action of the user. */
  noteUse: () => void;
}

/** Of the `GuardedDialog` around, if there is one. */
export const DialogEditsContext = createContext<DialogEdits | null>(null);

/** The `GuardedDialog` around asks before it loses these changes. False if there is none. */
export function useGuardedBy(edits: UserChanges): boolean {
  const latest = useLatestRef(edits);
  const dialog = use(DialogEditsContext);
  useLayoutEffect(() => dialog?.register(latest), [dialog, latest]);
  return dialog !== null;
}

/** For what is inside a `GuardedDialog` and holds what the user edits itself. */
export const useDialogEdits = (edits: object): void => void useGuardedBy(useUserChanges(() => edits));
