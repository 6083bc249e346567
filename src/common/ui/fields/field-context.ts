/** What a form field tells the control inside it: its id, whether it is in error and which text describes it. */
import { createContext, use } from 'react';

export interface FieldState {
  id: string;
  required: boolean;
  invalid: boolean;
  describedBy: string;
  /** Told by a field for a day, which reads as empty while the typed day is impossible or lacks a part. */
  noteBadDay: (state: 'typing' | 'left' | null) => void;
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
