/** What a form field tells the control inside it: its id, whether it is in error and which text describes it. */
import { createContext, use } from 'react';

/** A typed text that is no value, such as the 31st of February. The form around reads an empty one in its place. */
export interface BadText {
  message: string;
  /** Until then it may only be unfinished. */
  isLeft: boolean;
}

export interface FieldState {
  id: string;
  required: boolean;
  invalid: boolean;
  describedBy: string;
  /** Told by the fields for days and times. */
  noteBadText: (bad: BadText | null) => void;
}

export const FieldContext = createContext<FieldState | null>(null);

interface ControlProps {
  id?: string | undefined;
  error?: unknown;
  'aria-describedby'?: string | undefined;
  'aria-invalid'?: unknown;
}

/** The accessibility attributes of a control, from its own properties or else from the field around it. */
export function useControlState({ id, error, ...aria }: ControlProps) {
  const field = use(FieldContext);
  const invalid = Boolean(error) || Boolean(aria['aria-invalid']) || Boolean(field?.invalid);
  return {
    id: id ?? field?.id,
    'aria-invalid': invalid || undefined,
    'aria-required': field?.required || undefined,
    'aria-describedby': aria['aria-describedby'] ?? field?.describedBy,
  };
}
