/** Ties a field of the kit to a form: its value, its error and the focus on the first field that is wrong. */
import type { ReactElement, ReactNode } from 'react';
import {
  useController,
  type Control,
  type ControllerRenderProps,
  type FieldPath,
  type FieldValues,
} from 'react-hook-form';
import { Field, type FieldProps } from '../fields/field';

interface FormFieldProps<Values extends FieldValues, Name extends FieldPath<Values>> extends Omit<
  FieldProps,
  'error' | 'children'
> {
  control: Control<Values>;
  name: Name;
  children: (field: ControllerRenderProps<Values, Name>) => ReactElement;
}

export function FormField<Values extends FieldValues, Name extends FieldPath<Values>>({
  control,
  name,
  children,
  ...rest
}: FormFieldProps<Values, Name>): ReactNode {
  const { field, fieldState } = useController({ control, name });
  return (
    <Field {...rest} error={fieldState.error?.message}>
      {children(field)}
    </Field>
  );
}
