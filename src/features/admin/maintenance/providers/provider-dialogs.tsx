/** The dialogs that add and edit a technician. */
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import { PortalCredentialsCard } from '@/features/people/provider-access/public/credentials-card';
import {
  ExistingPortalAccountNotice,
  usePortalAccountByEmail,
} from '@/features/people/provider-access/public/portal-account';
import {
  generateTemporaryPassword,
  passwordOrGenerated,
} from '@/features/people/provider-access/public/portal-passwords';
import { TemporaryPasswordField } from '@/features/people/provider-access/public/temporary-password-field';
import type { MaintenanceProvider } from '@main/powersync/tables/row-types';
import { ErrorDelPortal } from '../maintenance-portal';
import { ProviderFields } from './provider-fields';
import {
  providerFormHint,
  providerFormSchema,
  type ProviderValues,
  trimmedProvider,
  valuesOfProvider,
} from './provider-form';
import { useCreateProvider, useUpdateProvider } from './providers';
import { useCrearProveedorConAcceso } from './use-provider-portal';

interface DialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * What the new technician needs to get in. The names of the fields matter: CredentialsDialog
 * spreads the object straight into PortalCredentialsCard.
 */
interface Credentials {
  nombre: string;
  correo: string;
  contrasena: string;
  telefono: string;
}

/**
 * An empty optional field is left undefined for the call that gives access, and becomes null in
 * the plain creation below. Both expect text that is already trimmed, since a lone space would
 * pass as a value.
 */
const orAbsent = (text: string) => text || undefined;
const orNull = (text: string) => text || null;

/** Mount it anew for each opening: each starts with another password. */
export function AddProviderDialog({
  open,
  onOpenChange,
  onOpenDirectory,
}: DialogProps & { onOpenDirectory?: () => void }) {
  const form = useZodForm(providerFormSchema, valuesOfProvider());
  // Chooses between the two ways of saving: with access it goes through createWithAccess, without
  // it through useCreateProvider.
  const [hasAccess, setAccess] = useState(false);
  // The function itself is passed, not its result, so React calls it on mount and not on each
  // render. That is why another password takes another mount.
  const [password, setPassword] = useState(generateTemporaryPassword);
  const [refusal, setRefusal] = useState<string | null>(null);
  // Setting it opens CredentialsDialog, which is a sibling of the form's dialog and not its child.
  // It can therefore show after the form closes, as long as this component stays mounted.
  const [credentials, setCredentials] = useState<Credentials | null>(null);
  const creating = useCreateProvider();
  const withAccess = useCrearProveedorConAcceso();
  const network = useOnlineOnlyAction();
  // Watched so that the hint, and with it the disabled state of the submit button, follows the
  // typing.
  const [name, phone, email] = useWatch({ control: form.control, name: ['name', 'phone', 'email'] });
  // The lookup is enabled just while access is switched on; a plain contact needs no check of
  // portal accounts.
  const account = usePortalAccountByEmail('mantenimiento', email, { enabled: hasAccess });
  const cuentaExistente = account.estado === 'existente';
  // Gaps in the form are named first, and the connection is mentioned once there are none. Without
  // access the network doesn't count, so a plain provider can be added while offline. When nothing
  // stands in the way the value is false, not text.
  const hint =
    providerFormHint(name, phone, { access: hasAccess, email, password, cuentaExistente }) ??
    (hasAccess && network.blocked && (network.reason || 'Dar acceso al portal necesita conexión.'));

  // Returns true once the provider is created and false when the refusal is shown inside the form.
  // Other failures are thrown on to the caller.
  async function createWithAccess(provider: ProviderValues) {
    // The password that is sent is also put back into the state, so the field, the call and the
    // credentials card hold the same one even if it had to be generated here.
    const contrasena = passwordOrGenerated(password);
    setPassword(contrasena);
    // Clears the refusal of an earlier attempt, which would otherwise stay on screen during this
    // one.
    setRefusal(null);
    // Lowercased once and used for both the call and the card, so the user name handed over is the
    // one that was sent.
    const correo = provider.email.toLowerCase();
    try {
      const answer = await withAccess.mutateAsync({
        name: provider.name,
        company: orAbsent(provider.company),
        phone: provider.phone,
        email: correo,
        specialty: orAbsent(provider.specialty),
        notes: orAbsent(provider.notes),
        password: contrasena,
      });
      // Somebody who already had an account keeps their own password, so showing the one from this
      // form would hand over credentials that don't work. An answer without the flag counts as a
      // new account and opens the card.
      if (answer?.accesoExistente === true)
        toast.success(`${provider.name} ya tenía cuenta en el portal: entra con su misma contraseña`);
      else setCredentials({ nombre: provider.name, correo, contrasena, telefono: provider.phone });
      return true;
    } catch (error) {
      // One code gets its own treatment, and just when the caller can open the directory, because
      // the notice offers a button for that. Without onOpenDirectory the same error is thrown like
      // the rest.
      if (!(onOpenDirectory && error instanceof ErrorDelPortal && error.code === 'ES_DEL_DIRECTORIO')) throw error;
      setRefusal(error.message);
      return false;
    }
  }

  // Trims before either path, so orAbsent and orNull see a field of spaces as empty.
  async function save(values: ProviderValues) {
    const provider = trimmedProvider(values);
    if (hasAccess) return createWithAccess(provider);
    // The spread carries name, phone and isActive as they are; the four optional texts after it
    // replace their empty strings with null. They must stay after the spread, or it would
    // overwrite them.
    await creating.mutateAsync({
      ...provider,
      company: orNull(provider.company),
      email: orNull(provider.email),
      specialty: orNull(provider.specialty),
      notes: orNull(provider.notes),
    });
    toast.success('Proveedor agregado');
    return true;
  }

  return (
    <>
      <FormDialog
        form={form}
        open={open}
        onOpenChange={onOpenChange}
        title="Agregar proveedor"
        description="Puede ser un técnico externo, un taller o alguien del propio gimnasio."
        submitLabel={hasAccess ? 'Agregar y dar acceso' : 'Agregar proveedor'}
        busyLabel="Guardando..."
        disabledReason={hint}
        onSubmit={save}
      >
        <ProviderFields
          form={form}
          emailHint={hasAccess && 'Con acceso al portal, el correo es su usuario'}
          needsEmail={hasAccess}
        >
          <section className="col-span-2 mb-2 rounded-control border border-line px-3.5 py-1.5">
            <LabeledSwitch
              label="Acceso al portal de proveedores"
              help="Ve en su celular las órdenes que le asignes, con fotos, y te avisa cuando las atiende."
              checked={hasAccess}
              onCheckedChange={setAccess}
            />
            {hasAccess && cuentaExistente && (
              <ExistingPortalAccountNotice tipo="mantenimiento" nombre={account.nombre} />
            )}
            {hasAccess && account.estado === 'nueva' && (
              <TemporaryPasswordField
                value={password}
                onChange={setPassword}
                hint="Su usuario es el correo. Al entrar la primera vez se le pide cambiarla."
              />
            )}
          </section>
          {refusal && (
            <Alert
              kind="danger"
              className="col-span-2 mb-2"
              action={
                <Button
                  variant="neutral"
                  size="small"
                  onClick={() => {
                    // Closes this dialog first, so the directory doesn't open on top of it.
                    onOpenChange(false);
                    onOpenDirectory?.();
                  }}
                >
                  Abrir el directorio
                </Button>
              }
            >
              {refusal}
            </Alert>
          )}
        </ProviderFields>
      </FormDialog>
      <CredentialsDialog credentials={credentials} onClose={() => setCredentials(null)} />
    </>
  );
}

/**
 * Whether it is open depends on credentials, while the text comes from shown. On closing,
 * credentials turns null at once but shown keeps the last value.
 */
function CredentialsDialog({ credentials, onClose }: { credentials: Credentials | null; onClose: () => void }) {
  // Its text stays while it fades out.
  const [shown, setShown] = useState(credentials);
  // Sets state while rendering, which React answers by rendering again right away. The comparison
  // ends the loop, as the two are equal the second time, and the check for null keeps the old text
  // when the dialog closes.
  if (credentials && credentials !== shown) setShown(credentials);
  return (
    <Dialog open={credentials !== null} onOpenChange={(open) => open || onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{shown?.nombre} ya tiene acceso</DialogTitle>
          <DialogDescription>
            Mándale sus datos para que entre. Las órdenes que le asignes le llegan a su portal y a su correo.
          </DialogDescription>
        </DialogHeader>
        {shown && <PortalCredentialsCard tipo="mantenimiento" {...shown} />}
        <DialogFooter>
          <Button autoFocus onClick={onClose}>
            Listo
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/** Mount it anew for each opening. */
export function EditProviderDialog({ provider, ...dialog }: DialogProps & { provider: MaintenanceProvider }) {
  // Serves both as the form's starting values and as what changedValues compares against when
  // saving.
  const before = valuesOfProvider(provider);
  const form = useZodForm(providerFormSchema, before);
  const updating = useUpdateProvider();
  const [name, phone] = useWatch({ control: form.control, name: ['name', 'phone'] });
  // The hint is asked with access false, so it looks at name and phone alone: the empty email and
  // password passed here fill the type and are not examined. A malformed email is still refused by
  // the schema.
  return (
    <FormDialog
      {...dialog}
      form={form}
      title="Editar proveedor"
      description={provider.name}
      submitLabel="Guardar cambios"
      busyLabel="Guardando..."
      disabledReason={providerFormHint(name, phone, { access: false, email: '', password: '', cuentaExistente: false })}
      onSubmit={async (values) => {
        // Sends what changedValues makes of the difference, not the whole form. The success
        // message comes after the await, so a failed update skips it and the error goes on to
        // FormDialog.
        await updating.mutateAsync({
          id: provider.id,
          data: changedValues(trimmedProvider(values), before, 'name', 'phone'),
        });
        toast.success('Proveedor actualizado');
      }}
    >
      <ProviderFields
        form={form}
        emailHint={provider.userId && 'Es su correo de contacto: su usuario del portal no cambia.'}
      />
    </FormDialog>
  );
}
