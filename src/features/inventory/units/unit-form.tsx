/** The fields of a unit of measure, and how they are saved. */
import { z } from 'zod';
import { type ActionError, messageForUser } from '@/common/async/action-error';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { unitOfMeasures } from '@main/powersync/tables/products.tables';
import { ABBREVIATION_IN_USE } from './units-local-service';

/**
 * Trimming comes before the length checks and changes the value itself: " A " fails as one letter,
 * and " kg " is handed on as "kg". The search for a repeated abbreviation relies on that, as it
 * compares the text exactly as given.
 */
export const unitFormSchema = z.object({
  name: z.string().trim().min(2, 'El nombre debe tener al menos 2 caracteres'),
  abbreviation: z.string().trim().min(1, 'La abreviatura es requerida'),
  description: z.string().trim(),
});

export type UnitFormValues = z.infer<typeof unitFormSchema>;

/**
 * The inputs take their limits from the table's columns; the description gets none.
 */
const { name: NAME, abbreviation: ABBREVIATION } = unitOfMeasures.columns;

/**
 * Shared by the dialogs that add and edit. The names of the fields must match the schema's keys,
 * since showUnitFailure also sets its error by the name 'abbreviation'.
 */
export const UnitFields = ({ form: { control } }: { form: ZodForm<UnitFormValues> }) => (
  <>
    <FormField control={control} name="name" label="Nombre*">
      {(field) => (
        <Input {...field} autoFocus maxLength={NAME.maxLength} autoComplete="off" placeholder="Nombre de la unidad" />
      )}
    </FormField>
    <FormField control={control} name="abbreviation" label="Abreviatura*">
      {(field) => (
        <Input {...field} maxLength={ABBREVIATION.maxLength} autoComplete="off" placeholder="Abreviatura (ej: kg)" />
      )}
    </FormField>
    <FormField control={control} name="description" label="Descripción" className="col-span-full">
      {(field) => <Textarea {...field} className="resize-none" placeholder="Descripción de la unidad de medida" />}
    </FormField>
  </>
);

/** False, for the form to stay open. */
export function showUnitFailure(form: ZodForm<UnitFormValues>, error: unknown, title: string, fallback: string): false {
  // This code means that another unit holds the abbreviation. The message names that unit and
  // belongs beside the field to correct; other failures have no field, so they go to a toast with
  // the fallback at hand.
  if ((error as ActionError).code === ABBREVIATION_IN_USE)
    form.setError('abbreviation', { message: (error as ActionError).message });
  else toast.error(title, { description: messageForUser(error, fallback) });
  // The return type is the literal false, so a save function can return this call directly and
  // still end with true on success.
  return false;
}
