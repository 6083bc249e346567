/** Adds a locker, or edits or deletes one. Its data is written here and uploaded later; its state only the server changes. */
import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import type { AccessKey } from '@/common/access/access-tree';
import { centsOrNull, pesosOrNull } from '@/common/money/cents';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { RENTAL_PERIODS } from '@/common/rules/lockers/rental-periods';
import { choicesWith } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import { cancelWithLine } from '@/features/sales/cart/public/change-cart';
import { lockers } from '@main/powersync/tables/reception.tables';
import type { BranchLocker } from './locker-display';
import { LOCKER_SIZE_LABELS, LOCKER_STATUS_LABELS, SETTABLE_STATUSES, type SettableStatus } from './locker-texts';
import { ReleaseDialog } from './release-dialog';
import {
  useCreateLocker,
  useDeleteLocker,
  useReleaseLocker,
  useSetLockerMaintenance,
  useUpdateLocker,
} from './use-locker-changes';

/**
 * The form holds prices in cents, and dataOf turns them back into pesos for saving. Null is an
 * empty price, which switches that rental period off.
 */
const cents = z.number().nullable();

/**
 * The number is trimmed here but an empty one isn't refused: that is left to the dialog's
 * disabledReason, which trims as well, so a number of only spaces can't be submitted.
 */
const schema = z.object({
  number: z.string().trim(),
  size: z.custom<BranchLocker['size']>(),
  /** Empty for a state that isn't set by hand. */
  status: z.enum(['', ...SETTABLE_STATUSES]),
  dailyRentalPrice: cents,
  weeklyRentalPrice: cents,
  monthlyRentalPrice: cents,
  yearlyRentalPrice: cents,
});
type LockerValues = z.infer<typeof schema>;

/**
 * Each entry names the form field that holds its price. A new period therefore also needs its
 * field in the schema, in valuesOf and in dataOf.
 */
const PRICES = Object.values(RENTAL_PERIODS);

/**
 * An occupied locker gives the empty choice, because that state isn't one to set by hand. Being
 * falsy, it also makes save skip the change of state.
 */
const settableOf = (status: BranchLocker['status']) => SETTABLE_STATUSES.find((one) => one === status) ?? '';

/**
 * Without a locker it gives the start of a new one: no number, medium size, available, no prices.
 */
const valuesOf = (locker?: BranchLocker): LockerValues => ({
  number: locker?.number ?? '',
  size: locker?.size ?? 'MEDIUM',
  status: settableOf(locker?.status ?? 'AVAILABLE'),
  dailyRentalPrice: centsOrNull(locker?.dailyRentalPrice ?? null),
  weeklyRentalPrice: centsOrNull(locker?.weeklyRentalPrice ?? null),
  monthlyRentalPrice: centsOrNull(locker?.monthlyRentalPrice ?? null),
  yearlyRentalPrice: centsOrNull(locker?.yearlyRentalPrice ?? null),
});

/**
 * The way back from valuesOf. The state is left out on purpose: it goes to the server through
 * changeStatus and must not slip in among the data that is written here.
 */
const dataOf = ({ status: _, ...values }: LockerValues) => ({
  ...values,
  dailyRentalPrice: pesosOrNull(values.dailyRentalPrice),
  weeklyRentalPrice: pesosOrNull(values.weeklyRentalPrice),
  monthlyRentalPrice: pesosOrNull(values.monthlyRentalPrice),
  yearlyRentalPrice: pesosOrNull(values.yearlyRentalPrice),
});

interface LockerAdminDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  branchId: string;
  /**
   * Picks the texts, the rights and whether the state is shown, whereas save goes by whether there
   * is a locker. Pass "edit" together with a locker and "create" without one, or the two disagree.
   */
  mode: 'create' | 'edit';
  /** The one to edit. */
  locker?: BranchLocker & { renterName?: string };
  /** The rights to save and to delete; by default the pairs of the lockers module. */
  acceso?: { guardar: AccessKey; eliminar: AccessKey };
  /** Also after a deletion. */
  onSaved?: () => void;
}

/**
 * Holds the form and, for an existing locker, two dialogs on top of it: one asks before a rental
 * is ended, the other before the locker is deleted. Saving may pause halfway to wait for the
 * first.
 */
export function LockerAdminDialog(props: LockerAdminDialogProps) {
  const { open, onOpenChange, branchId, mode, locker, acceso, onSaved } = props;
  const isEdit = mode === 'edit';
  // Serves twice: as the form's starting values, and in save as the base that tells which values
  // have changed.
  const before = valuesOf(locker);
  const form = useZodForm(schema, before);
  const number = useWatch({ control: form.control, name: 'number' });
  const creating = useCreateLocker();
  const updating = useUpdateLocker();
  const deleting = useDeleteLocker();
  const releasing = useReleaseLocker();
  const interrupting = useSetLockerMaintenance();
  const [isDeletionOpen, setIsDeletionOpen] = useState(false);
  // The open question whether to end the rental. It keeps the function that settles the promise on
  // which changeStatus waits; while it isn't null, ReleaseDialog is open.
  const [question, setQuestion] = useState<{ answer: (agreed: boolean) => void } | null>(null);

  // A right passed by the caller replaces the lockers module's own pair. Saving and deleting are
  // looked up separately, so a caller can be granted one without the other.
  const guard = (access: AccessKey | undefined, permissionLevel: 'create' | 'update' | 'delete') =>
    access ? { access } : ({ module: 'lockers', permissionLevel } as const);
  const maySave = usePermissionGuard(guard(acceso?.guardar, isEdit ? 'update' : 'create')).hasAccess;
  const mayDelete = usePermissionGuard(guard(acceso?.eliminar, 'delete')).hasAccess;
  const hasPriceRight = usePermissionGuard({ accion: 'precioDeCasillero' }).hasAccess;
  // Whoever may create a locker may price it. On an existing one the prices also need their own
  // right; without it they can be read but not changed.
  const mayPrice = !isEdit || hasPriceRight;

  // Both ways out of ReleaseDialog end here, so the waiting save always gets its answer. A promise
  // settles only once: should closing the dialog send false after an agreement, the first answer
  // stands.
  function answer(agreed: boolean) {
    question?.answer(agreed);
    setQuestion(null);
  }

  /** False when the user doesn't want to end the rental after all, and while it is being charged. */
  async function changeStatus({ id }: BranchLocker, status: SettableStatus): Promise<boolean> {
    // Maintenance is set without asking; only making a locker available can end a rental.
    if (status === 'MAINTENANCE') await interrupting.mutateAsync(id);
    else {
      // Saving stops here until the user answers in ReleaseDialog. A refusal returns false before
      // anything has been sent.
      if (!(await new Promise<boolean>((resolve) => setQuestion({ answer: resolve })))) return false;
      // The release is passed as a function and not started here, so cancelWithLine decides
      // whether it runs; its result becomes the answer to save.
      return cancelWithLine(id, () => releasing.mutateAsync(id));
    }
    return true;
  }

  // Creates or updates, and answers true only if everything went through. For an existing locker
  // the state goes first and the data after it, so a refused or declined change of state leaves
  // the data unwritten too.
  async function save(values: LockerValues) {
    try {
      // The state isn't sent for a new locker, since dataOf drops it; the form doesn't show that
      // field then either.
      if (!locker) {
        await creating.mutateAsync({ branchId, ...dataOf(values) });
        return true;
      }
      const { status } = values;
      // First, because the server may refuse it: then nothing has changed.
      if (status && status !== before.status && !(await changeStatus(locker, status))) return false;
      // Both sides pass through dataOf, so prices are compared in the same unit after the same
      // conversion, and the state can't turn up as a change.
      const data = changedValues(dataOf(values), dataOf(before), 'number');
      // Runs also when only the state was changed, so the one message below covers both steps.
      await updating.mutateAsync({ branchId, id: locker.id, data });
      toast.success('Casillero actualizado exitosamente');
      return true;
    } catch {
      // Each change tells its own failure.
      return false;
    }
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title={isEdit ? 'Editar Casillero' : 'Crear Casillero'}
      description={
        isEdit ? 'Modifique la información del casillero' : 'Complete la información para crear un nuevo casillero'
      }
      submitLabel={isEdit ? 'Guardar Cambios' : 'Crear Casillero'}
      disabledReason={
        maySave ? !number.trim() && 'Escribe el número del casillero' : 'No tienes permiso para guardar casilleros'
      }
      otherActions={
        isEdit &&
        mayDelete && (
          <Button
            variant="danger"
            text
            icon={<Trash2 aria-hidden />}
            disabled={form.isBusy}
            onClick={() => setIsDeletionOpen(true)}
          >
            Eliminar
          </Button>
        )
      }
      onSubmit={save}
      onSaved={onSaved}
    >
      <FormField control={form.control} name="number" label="Número de Casillero *">
        {(field) => (
          <Input {...field} autoFocus maxLength={lockers.columns.number.maxLength} placeholder="Ej: A-01, 101, etc." />
        )}
      </FormField>
      <FormField control={form.control} name="size" label="Tamaño">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar tamaño">
            {choicesWith(LOCKER_SIZE_LABELS, locker?.size).map(([size, label]) => (
              <SelectItem key={size} value={size}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      {isEdit && (
        <FormField
          control={form.control}
          name="status"
          label="Estado"
          className="col-span-2"
          hint="Solo se puede cambiar a Disponible o Mantenimiento. Estados Reservado y Ocupado son controlados por el sistema."
        >
          {({ onChange, ...field }) => (
            <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar estado">
              {SETTABLE_STATUSES.map((status) => (
                <SelectItem key={status} value={status}>
                  {LOCKER_STATUS_LABELS[status]}
                </SelectItem>
              ))}
            </SelectField>
          )}
        </FormField>
      )}
      <section className="col-span-2 grid grid-cols-2 gap-x-4 gap-y-1 pt-1 sm:grid-cols-4">
        <h3 className="col-span-full text-sm font-medium">Precios de Renta (opcional)</h3>
        {PRICES.map(({ priceField, label }) => (
          <FormField key={priceField} control={form.control} name={priceField} label={label} mark={undefined}>
            {(field) => <MoneyInput {...field} readOnly={!mayPrice} />}
          </FormField>
        ))}
        <p className="col-span-full -mt-4 pb-2 text-xs text-secondary">
          {mayPrice
            ? 'Deje vacío para deshabilitar el período de renta'
            : 'Cambiar los precios pide el permiso «Editar precios de renta».'}
        </p>
      </section>
      {locker && (
        <>
          <ReleaseDialog
            locker={locker}
            open={question !== null}
            onOpenChange={() => answer(false)}
            isReleasing={false}
            onRelease={() => answer(true)}
          />
          <DeletionDialog
            open={isDeletionOpen}
            onOpenChange={setIsDeletionOpen}
            title="Eliminar Casillero"
            description={`¿Está seguro que desea eliminar el casillero #${locker.number}? Esta acción no se puede deshacer.`}
            isDeleting={deleting.isPending}
            onDelete={async () => {
              try {
                // Waits for the result so that the form behind stays open if the deletion fails;
                // the catch turns the failure into false for the deletion dialog.
                await deleting.mutateAsync(locker.id);
              } catch {
                return false;
              }
              // Only after success: the form closes as well, since its locker is gone, and the
              // caller hears of it through the same callback as after a save.
              onOpenChange(false);
              onSaved?.();
              return true;
            }}
          >
            {locker.status === 'OCCUPIED' && (
              <p className="text-warning">Advertencia: Este casillero está ocupado actualmente.</p>
            )}
            <OfflineWarning />
          </DeletionDialog>
        </>
      )}
    </FormDialog>
  );
}

/** The deletion ends every rental, also one that another desk has charged since the last sync. */
function OfflineWarning() {
  // Offline, this computer's copy of the locker may be out of date, so the warning about an
  // occupied locker above can be missing although a rental exists. This one fills that gap and
  // disappears as soon as the connection is back.
  const { connected } = useSyncStatus();
  return connected ? null : (
    <p className="text-warning">
      Sin conexión no se ve si otra caja acaba de cobrar su renta: ese socio perdería el casillero que pagó.
    </p>
  );
}
