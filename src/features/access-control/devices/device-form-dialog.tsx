/** The dialog that adds a terminal to this computer's registry, or edits one. */
import type { ReactNode } from 'react';
import { useWatch } from 'react-hook-form';
import type { z } from 'zod';
import { PasswordInput } from '@/common/session/password-input';
import { useGymContext } from '@/common/session/use-gym-context';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { useBranches } from '@/features/settings/branches/public/branches';
import type { DeviceWithBranch } from '@main/bridge/types/terminals.types';
import type { TerminalRegistry } from '../public/use-access-control-devices';
import { refreshTerminalStatus } from '../status/terminal-status-store';
import { addDeviceSchema, deviceFormOf, editDeviceSchema, portOf } from './device-form';

/**
 * The dialog holds no registry of its own: the parent owns the open state, says which terminal is
 * meant, and passes in the two calls that write.
 */
interface DeviceFormDialogProps {
  open: boolean;
  /**
   * Also handed on to `FormDialog`, so that closing from inside the form reaches the parent's
   * state.
   */
  onOpenChange: (open: boolean) => void;
  /** Without one a terminal is added. */
  device: DeviceWithBranch | undefined;
  /**
   * Only the two writing methods are asked for, so a caller can pass the whole registry or a small
   * stand-alone pair.
   */
  registry: Pick<TerminalRegistry, 'addDevice' | 'updateDevice'>;
  /** Shown under the address, given what its field holds. */
  networkNotice: (typedAddress: string) => ReactNode;
}

/**
 * Whether `device` is given decides everything that differs between the two uses: the schema, the
 * registry call, the toast, the title and whether the password is compulsory. Values go from
 * `deviceFormOf` into the form, through the schema on submit, and then to `save`.
 */
export function DeviceFormDialog({ open, onOpenChange, device, registry, networkNotice }: DeviceFormDialogProps) {
  // The starting values, and in `save` also what the edited values are compared with. The password
  // in it is '' even for a stored terminal.
  const before = deviceFormOf(device);
  // Both schemas take the same input and differ in the password alone: adding refuses a blank one,
  // editing lets it through. The fixed toast id is shared by all failed submits of this form.
  const form = useZodForm(device ? editDeviceSchema : addDeviceSchema, before, {
    onInvalid: () => toast.error('Por favor corrija los errores en el formulario', { id: 'terminal-form-errors' }),
  });
  const { control } = form;
  // Watched here because both are needed outside their own fields: the address for the notice, the
  // branch for the warning. The address is the raw text, so it may be half typed or still have
  // spaces around it.
  const [typedAddress, branchId] = useWatch({ control, name: ['ipAddress', 'branchId'] });
  const { gymId } = useGymContext();
  const branches = useBranches(gymId);

  // The result tells `FormDialog` how the submit went: false after a refusal, so that what was
  // typed stays for another try, and true once the registry has accepted it. The edit schema's
  // output type also covers adding, since the add schema only tightens the password rule.
  async function save(values: z.output<typeof editDeviceSchema>) {
    // The schema turns the port into a number while `before` holds it as text. Converting it here
    // lets an untouched port compare as 80 with 80, not 80 with '80', which would count as a
    // change.
    const stored = { ...before, port: portOf(before.port) };
    const answer = device
      ? await registry.updateDevice(
          device.id,
          changedValues(values, stored, 'name', 'deviceType', 'ipAddress', 'username', 'password'),
        )
      : await registry.addDevice(values);
    if (!answer.success) {
      toast.error(answer.error.message || 'Error al guardar el dispositivo');
      return false;
    }
    if (device) toast.success('Dispositivo actualizado exitosamente');
    else
      toast.success('Dispositivo agregado exitosamente', {
        description: 'Si es un terminal nuevo, las huellas se registran de nuevo en él.',
      });
    // Started but not awaited, so the submit doesn't wait for the terminals to answer. It follows
    // the write because a new address or password can change the state shown in the list.
    void refreshTerminalStatus();
    return true;
  }

  // The port is normalised when its field loses focus: '' becomes 80, while 70000 stays as typed
  // and is left to the schema to refuse. The two selects take `onChange` out of the field's props
  // because `SelectField` reports a choice through `onValueChange`.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title={device ? 'Editar Dispositivo' : 'Agregar Dispositivo'}
      description="Configure los datos de conexión del dispositivo Hikvision"
      submitLabel={device ? 'Actualizar' : 'Agregar'}
      onSubmit={save}
    >
      <FormField control={control} name="name" label="Nombre del dispositivo *" className="col-span-full">
        {(field) => <Input {...field} autoFocus placeholder="ej: Puerta Principal" />}
      </FormField>
      <FormField control={control} name="deviceType" label="Tipo">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange}>
            <SelectItem value="HIKVISION">Hikvision</SelectItem>
          </SelectField>
        )}
      </FormField>
      <FormField control={control} name="model" label="Modelo">
        {(field) => <Input {...field} placeholder="DS-K1T342MFWX" />}
      </FormField>
      <FormField control={control} name="ipAddress" label="Dirección IP *">
        {(field) => <Input {...field} placeholder="192.0.0.64" />}
      </FormField>
      <FormField control={control} name="port" label="Puerto">
        {(field) => (
          <Input
            {...field}
            type="number"
            min={1}
            max={65535}
            // Not on every key: the field could never be emptied to type another port.
            onBlur={() => field.onChange(String(portOf(field.value)))}
          />
        )}
      </FormField>
      {networkNotice(typedAddress)}
      <FormField control={control} name="username" label="Usuario ISAPI *">
        {(field) => <Input {...field} autoComplete="off" />}
      </FormField>
      <FormField control={control} name="password" label={device ? 'Contraseña ISAPI' : 'Contraseña ISAPI *'}>
        {(field) => (
          <PasswordInput
            {...field}
            autoComplete="new-password"
            placeholder={device && '(dejar vacío para no cambiar)'}
          />
        )}
      </FormField>
      <FormField
        control={control}
        name="branchId"
        label="Sucursal *"
        hint="Los socios deben tener esta misma sucursal asignada para sincronizarse"
        className="col-span-full"
      >
        {({ onChange, ...field }) => (
          <SelectField
            {...field}
            disabled={field.disabled || branches.isLoading}
            placeholder={branches.isLoading ? 'Cargando...' : 'Seleccionar sucursal'}
            onValueChange={onChange}
          >
            {branches.data.map(({ id, name }) => (
              <SelectItem key={id} value={id}>
                {name}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <BranchWarning branches={branches} gymId={gymId} branchId={branchId} />
    </FormDialog>
  );
}

interface BranchWarningProps {
  branches: ReturnType<typeof useBranches>;
  gymId: string | null;
  /**
   * The value the form holds now, '' while none is chosen, so that picking a listed branch clears
   * the warning at once.
   */
  branchId: string;
}

/**
 * Gives the first problem that applies, or null. The order matters: an empty list means something
 * only after loading has ended without an error.
 */
function warningOf({ branches, gymId, branchId }: BranchWarningProps): string | null {
  if (branches.isLoading) return null;
  if (branches.error) return `No se pudieron leer las sucursales. ${branches.error.message}`;
  // Checked before the stored branch, since with an empty list the advice to choose one from it
  // could not be followed.
  if (branches.data.length === 0)
    return `No hay sucursales para el gimnasio de tu sesión${gymId ? ` (${gymId.slice(0, 8)}…)` : ''}. Cierra sesión y vuelve a entrar; si persiste, la réplica aún no ha sincronizado las sucursales.`;
  // An empty `branchId` gets no warning here; the schema's required rule reports it on submit.
  // What is caught is an id that the list of this gym doesn't contain.
  if (branchId && !branches.data.some(({ id }) => id === branchId))
    return 'La sucursal guardada ya no pertenece a este gimnasio. Elige una de la lista y guarda.';
  return null;
}

function BranchWarning(props: BranchWarningProps) {
  const warning = warningOf(props);
  return (
    warning && (
      <Alert kind="warning" className="col-span-full mb-3">
        {warning}
      </Alert>
    )
  );
}
