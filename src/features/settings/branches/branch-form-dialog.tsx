/** Adds a branch or corrects one, and asks before an active one is deactivated. */
import { useState } from 'react';
import { Controller } from 'react-hook-form';
import { messageForUser } from '@/common/async/action-error';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { Branch } from '@main/powersync/tables/row-types';
import { branchFormValues, branchSchema, type BranchValues, SAMPLE_EMAIL } from './branch-form';

interface BranchFormDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Null to create one. */
  sucursal: Branch | null;
  /**
   * Picks the longer deactivation text, which adds what happens to the user's own session.
   */
  esSucursalPropia: boolean;
  sinConexion: boolean;
  /** Throws to keep the dialog open. */
  onGuardar: (values: BranchValues) => Promise<void>;
}

/**
 * The text fields in display order. `as const` keeps the names literal, so that they can be
 * checked against the form's keys. The checkbox is apart because its value is a boolean.
 */
const FIELDS = [
  { name: 'name', label: 'Nombre*', wide: true, input: { placeholder: 'Sucursal Centro', autoFocus: true } },
  { name: 'address', label: 'Dirección', wide: true, input: { placeholder: 'Av. Juárez 120, Col. Centro' } },
  { name: 'phone', label: 'Teléfono', wide: false, input: { placeholder: '442 123 4567', inputMode: 'tel' } },
  { name: 'email', label: 'Correo', wide: false, input: { placeholder: SAMPLE_EMAIL, inputMode: 'email' } },
  {
    name: 'schedule',
    label: 'Horario',
    wide: true,
    input: { placeholder: 'Lunes a viernes de 6:00 a 22:00, sábados de 8:00 a 14:00' },
  },
] as const;

const DEACTIVATION =
  'Dejará de contar como sucursal en operación. No se borra nada: sus ventas, sus cortes y sus socios siguen donde están, y puedes volver a activarla desde esta misma pantalla.';
const OWN_DEACTIVATION = `${DEACTIVATION} Además es la sucursal con la que iniciaste sesión: tu sesión sigue abierta y puedes seguir trabajando, pero quedará marcada como inactiva para todos.`;

/**
 * A submit goes straight to save or, for a deactivation, through `held` and `step` to deactivate.
 * The confirmation lies inside the form dialog, so what was typed is still there when the question
 * is cancelled or the save fails.
 */
export function BranchFormDialog(props: BranchFormDialogProps) {
  const { open, onOpenChange, sucursal, esSucursalPropia, sinConexion, onGuardar } = props;
  const form = useZodForm(branchSchema, branchFormValues(sucursal));
  /** Stays while the confirmation fades out. */
  const [held, setHeld] = useState<BranchValues | null>(null);
  // Drives the confirmation, which is open in both steps other than 'editing'. 'asking' can be
  // cancelled; 'deactivating' ignores attempts to close it until the save has ended.
  const [step, setStep] = useState<'editing' | 'asking' | 'deactivating'>('editing');

  // Turns a rejection into a toast and false, so that both callers can go on after a failure
  // without catching anything. False leaves the form open with its values.
  const save = (values: BranchValues) =>
    onGuardar(values).then(
      () => true,
      (error: unknown) => {
        toast.error(messageForUser(error, 'No se pudo guardar la sucursal'));
        return false;
      },
    );

  function submit(values: BranchValues) {
    // Only an active branch that would become inactive needs the question. A new one has no
    // `sucursal`, so `!undefined` is true and it is saved at once, even with the box unticked.
    if (!sucursal?.isActive || values.isActive) return save(values);
    // deactivate runs after this submit has ended, so the parsed values must outlast it.
    setHeld(values);
    setStep('asking');
    // Nothing is saved yet, so the form must not close as it does after a success.
    return false;
  }

  async function deactivate() {
    setStep('deactivating');
    // `held` cannot be null here: submit fills it before it sets 'asking', and only in that step
    // does the confirmation call this.
    const isSaved = await save(held!);
    // Reached after a failure too, since save answers false instead of throwing. The question
    // closes and the form can be used again.
    setStep('editing');
    // The submit that led here has already returned false, so this path closes the form itself.
    if (isSaved) onOpenChange(false);
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title={sucursal ? 'Editar sucursal' : 'Agregar sucursal'}
      description={sucursal ? `Corrige los datos de ${sucursal.name}.` : 'Da de alta una sucursal de este gimnasio.'}
      submitLabel={sucursal ? 'Guardar cambios' : 'Crear sucursal'}
      busyLabel="Guardando…"
      disabledReason={sinConexion && 'Sin conexión'}
      onSubmit={submit}
    >
      <BranchFormNotices isNew={!sucursal} sinConexion={sinConexion} />
      {FIELDS.map(({ name, label, wide, input }) => (
        <FormField
          key={name}
          control={form.control}
          name={name}
          label={label}
          optional={name !== 'name'}
          className={wide ? 'col-span-full' : ''}
        >
          {(field) => <Input {...field} {...input} autoComplete="off" />}
        </FormField>
      ))}
      <Controller
        control={form.control}
        name="isActive"
        render={({ field }) => (
          <LabeledCheckbox label="Sucursal activa" checked={field.value} onCheckedChange={field.onChange} />
        )}
      />
      <ConfirmDialog
        open={step !== 'editing'}
        onOpenChange={() => step === 'asking' && setStep('editing')}
        title={`Desactivar ${held?.name}`}
        description={esSucursalPropia ? OWN_DEACTIVATION : DEACTIVATION}
        actionLabel={step === 'deactivating' ? 'Desactivando…' : 'Desactivar'}
        variant="danger"
        isLoading={step === 'deactivating'}
        onConfirm={(event) => {
          // The click's own default is suppressed, because `step` decides when the question
          // closes: it stays up, with its busy label, until the save is answered.
          event.preventDefault();
          // A second click while the save runs finds 'deactivating' and sends nothing more.
          if (step === 'asking') void deactivate();
        }}
      />
    </FormDialog>
  );
}

/**
 * The offline and new-branch warnings are independent and can both show; the note about printed
 * tickets is there in either case.
 */
const BranchFormNotices = ({ isNew, sinConexion }: { isNew: boolean; sinConexion: boolean }) => (
  <div className="col-span-full mb-2 flex flex-col gap-2">
    {sinConexion && (
      <Alert kind="warning">
        Sin conexión. Los datos de una sucursal se guardan en línea porque tienen que valer igual en todas las cajas y
        en todas las terminales. Vuelve a esta pantalla cuando haya internet.
      </Alert>
    )}
    {isNew && (
      <Alert kind="warning">
        <p>
          La sucursal nace <strong>sin configurar</strong>: sin prefijos de folio, sin logo ni pie de ticket y sin
          destinatarios de notificaciones.
        </p>
        <p>
          Para configurarla hay que <strong>iniciar sesión en ella</strong>. La sesión queda fijada a una sola sucursal,
          así que «Configuración de Sucursal» configura siempre aquella con la que entraste, no la que acabas de crear.
        </p>
      </Alert>
    )}
    <Alert>
      El nombre, la dirección y el teléfono se imprimen en la cabecera de cada ticket de venta. Lo que escribas aquí es
      lo que se lleva el socio en la mano.
    </Alert>
  </div>
);
