/** With how many people inside the member app calls the branch full. */
import { Card } from '@/common/ui/display/card';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { SaveButton } from '@/features/settings/layout/public/settings-form';
import { parseMaxOccupancy } from './fee-fields';
import { FeeTab } from './fee-tab';
import type { FeeForm } from './use-fee-form';

export function CapacityTab({ form }: { form: FeeForm }) {
  const { error } = parseMaxOccupancy(form.fields.maxOccupancy);
  return (
    <FeeTab
      form={form}
      title="Capacidad"
      intro="Con cuántas personas dentro consideras esta sucursal llena. La app del socio muestra sólo si hay poca gente, moderado o lleno; nunca el número."
    >
      <Card className="gap-2 p-4">
        <Field
          label="Personas dentro para considerarla llena"
          hint="Déjalo vacío para no publicar la afluencia de esta sucursal en la app de tus socios. No limita la entrada: el torniquete sigue abriendo."
          error={error}
        >
          {/* Not a number field: that reports what it can't read as empty, which here clears the setting. */}
          <Input inputMode="numeric" placeholder="Sin configurar" className="max-w-64" {...form.text('maxOccupancy')} />
        </Field>
        <SaveButton isLoading={form.isSaving} disabledReason={error}>
          Guardar capacidad
        </SaveButton>
      </Card>
    </FeeTab>
  );
}
