/** One of the four tabs over the fee form. */
import type { ComponentProps } from 'react';
import { Alert } from '@/common/ui/feedback/alert';
import { SettingsForm } from '@/features/settings/layout/public/settings-form';
import { ConfigTab } from '../config-tab';
import type { FeeForm } from './use-fee-form';

/**
 * The tabs receive the same form, so saving from one sends the fields of all of them. When the
 * branch could not be read the fields hold defaults, and the alert keeps them from being taken for
 * its real settings.
 */
export const FeeTab = ({ form, children, ...heading }: ComponentProps<typeof ConfigTab> & { form: FeeForm }) => (
  <ConfigTab {...heading}>
    {form.readError && (
      <Alert kind="danger" title="No se pudo leer la configuración de la sucursal">
        Lo que ves son los valores por omisión. Presiona «Actualizar» para leerla de nuevo.
      </Alert>
    )}
    <SettingsForm access="settings.branch_config.save" onSave={form.save}>
      {children}
    </SettingsForm>
  </ConfigTab>
);
