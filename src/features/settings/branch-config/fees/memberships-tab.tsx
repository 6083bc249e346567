/** How many days before its end a membership shows as about to expire. */
import { Save } from 'lucide-react';
import { ROUTES } from '@/common/routing/routes';
import { MAX_EXPIRATION_WARNING_DAYS } from '@/common/rules/settings/branch-limits';
import { Button } from '@/common/ui/controls/button';
import { Disclosure } from '@/common/ui/controls/disclosure';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { CardPair, SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { SaveButton } from '@/features/settings/layout/public/settings-form';
import { FeeTab } from './fee-tab';
import type { FeeForm } from './use-fee-form';

/**
 * The hint repeats the field as it is typed, so it changes before a save and shows no number while
 * the field is empty. `min` and `max` are the only limits set here; the text goes to the shared
 * form unchanged. The save button has just an icon, so its `aria-label` is what gives it a name
 * for screen readers, and `isSaving` comes from the same form. The second card binds no field:
 * grace period and discount levels belong to the whole gym, not to one branch, so it only links to
 * the page where they are set.
 */
export const MembershipsTab = ({ form }: { form: FeeForm }) => (
  <FeeTab
    form={form}
    title="Configuración de Membresías"
    intro="Configura las alertas de vencimiento de las membresías."
  >
    <CardPair>
      <SettingsCard title="Alertas de Vencimiento">
        <Field
          label="Días de aviso previo"
          hint={
            <>
              Mostrara <strong>"Por vencer"</strong> cuando falten{' '}
              <strong>{form.fields.expirationWarningDays} días</strong> o menos
            </>
          }
        >
          <div className="flex gap-2">
            <Input type="number" min={1} max={MAX_EXPIRATION_WARNING_DAYS} {...form.text('expirationWarningDays')} />
            <SaveButton
              className="h-10"
              aria-label="Guardar los días de aviso"
              title="Guardar los días de aviso"
              icon={<Save aria-hidden />}
              isLoading={form.isSaving}
            />
          </div>
        </Field>
        <Disclosure title="¿Dónde se muestra?" className="-mb-3 border-t border-line">
          El indicador aparece en la columna de Vencimiento de la tabla de socios.
        </Disclosure>
      </SettingsCard>
      <SettingsCard title="Programa de Lealtad">
        <p className="text-secondary">
          El periodo de gracia y los niveles de descuento son uno por gimnasio y se configuran en el Programa de
          Lealtad.
        </p>
        <Button variant="neutral" linkTo={ROUTES.LOYALTY} className="self-start">
          Ir al Programa de Lealtad
        </Button>
      </SettingsCard>
    </CardPair>
  </FeeTab>
);
