/** A new recipient and the reports that they get. */
import { useId, useState } from 'react';
import { EMAIL_SHAPE } from '@/common/text/email';
import { Button } from '@/common/ui/controls/button';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { withRequiredMark } from '@/common/ui/fields/label';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import type { NotificationReportType } from '@/features/settings/branches/public/notification-recipients-service';
import { SaveButton, SettingsForm } from '@/features/settings/layout/public/settings-form';
import { branchNotificationRecipients } from '@main/powersync/tables/gym.tables';
import { REPORT_TYPE_OPTIONS, toggleReportType, useCreateNotificationRecipientMutation } from './use-recipients';

/**
 * The form keeps its own text and ticks. Saving goes through `add`, which calls `onClose` only
 * when the server accepts, so the parent takes the form away after a success or a cancel, and a
 * refusal leaves it open.
 */
export function AddRecipientForm({ branchId, onClose }: { branchId: string; onClose: () => void }) {
  const creation = useCreateNotificationRecipientMutation();
  const [email, setEmail] = useState('');
  // Trimmed only on sending. A name made of spaces becomes undefined, so "  " is sent as no name
  // at all.
  const [name, setName] = useState('');
  // One report is ticked from the start, and the list can't become empty: `toggleReportType`
  // answers null for the last one and `?? reportTypes` then keeps what was there. Clicking "Corte
  // de Caja" while it is the only tick leaves ['CASH_CUT'].
  const [reportTypes, setReportTypes] = useState<NotificationReportType[]>(['CASH_CUT']);
  // Ties the group of checkboxes to its heading, so that a screen reader announces what the ticks
  // are for.
  const typesId = useId();
  // Tested on the text exactly as typed, which is also what is sent. The field's message waits
  // until something has been typed, while the save button is held back by this value alone.
  const isValid = EMAIL_SHAPE.test(email);

  // A failure is shown by the mutation, and the form stays as it was typed.
  const add = () =>
    creation.mutateAsync({ branchId, email, name: name.trim() || undefined, reportTypes }).then(onClose, () => {});

  // Only the address and the name count as unsaved work; the ticks alone don't.
  return (
    <SettingsForm
      access="settings.branch_config.recipients"
      onSave={add}
      isUnsaved={email !== '' || name !== ''}
      className="gap-1 rounded-control border border-line p-3"
    >
      <div className="grid gap-x-4 sm:grid-cols-2">
        <Field label="Correo electrónico *" error={email !== '' && !isValid && 'Correo inválido'}>
          <Input
            autoFocus
            inputMode="email"
            placeholder="contador@migimnasio.example"
            value={email}
            onChange={({ target }) => setEmail(target.value)}
          />
        </Field>
        <Field label="Nombre (opcional)">
          <Input
            maxLength={branchNotificationRecipients.columns.name.maxLength}
            placeholder="Nombre del destinatario"
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
        </Field>
      </div>
      <div role="group" aria-labelledby={typesId} className="grid gap-x-4 sm:grid-cols-2">
        <p id={typesId} className="col-span-full text-sm font-medium">
          {withRequiredMark('Tipos de reporte a recibir *')}
        </p>
        {REPORT_TYPE_OPTIONS.map(({ type, label }) => (
          <LabeledCheckbox
            key={type}
            label={label}
            checked={reportTypes.includes(type)}
            onCheckedChange={() => setReportTypes(toggleReportType(reportTypes, type) ?? reportTypes)}
          />
        ))}
      </div>
      <div className="flex justify-end gap-2">
        <Button variant="neutral" disabled={creation.isPending} onClick={onClose}>
          Cancelar
        </Button>
        <SaveButton isLoading={creation.isPending} disabledReason={!isValid && 'Escribe un correo válido'}>
          Agregar
        </SaveButton>
      </div>
    </SettingsForm>
  );
}
