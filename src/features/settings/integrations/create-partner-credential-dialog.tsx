/** Issues a credential. What was typed stays for the next opening until a credential was created from it. */
import { Plus } from 'lucide-react';
import { Controller } from 'react-hook-form';
import { z } from 'zod';
import {
  isWebhookUrl,
  LONGEST_PARTNER_NAME,
  PARTNER_SCOPE_LABELS,
  PARTNER_SCOPES,
  type PartnerScope,
} from '@/common/rules/partners/partner-credentials';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { withRequiredMark } from '@/common/ui/fields/label';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { CredentialWithClientSecret } from './partner-credentials-service';
import { tellFailure, useCreatePartnerCredential } from './use-partner-credentials';
import { NOT_A_URL, SAMPLE_WEBHOOK_URL } from './webhook-url-dialog';

/**
 * Trimming comes before the checks: "   " fails as an empty name, and " Tablero " is sent as
 * "Tablero". An empty webhook address passes, since a partner may do without webhooks. An empty
 * list of scopes passes here too and is stopped in `save`.
 */
const schema = z.object({
  name: z.string().trim().min(1, 'El nombre es obligatorio'),
  webhookUrl: z
    .string()
    .trim()
    .refine((url) => url === '' || isWebhookUrl(url), NOT_A_URL),
  scopes: z.array(z.enum(PARTNER_SCOPES)),
});

/**
 * A new form starts with every scope ticked. The spread makes an array of its own, so the form
 * never works on the shared constant.
 */
const EMPTY = { name: '', webhookUrl: '', scopes: [...PARTNER_SCOPES] };

/** The server has no code for it. */
const isAboutName = (message: string) => /name|nombre/i.test(message) && /exist|duplic|conflict/i.test(message);

interface CreatePartnerCredentialDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * Sent with the typed values, as the credential belongs to one gym.
   */
  gymId: string;
  /**
   * Gets the answer with the plain secret, which this dialog doesn't show itself.
   */
  onCreated: (credential: CredentialWithClientSecret) => void;
}

/**
 * The form's values live in this component, not in the dialog's content, and `keepValues` leaves
 * them alone on closing. They are lost if the parent unmounts it, so it should be hidden with
 * `open` and not by leaving it out.
 */
export function CreatePartnerCredentialDialog(props: CreatePartnerCredentialDialogProps) {
  const { open, onOpenChange, gymId, onCreated } = props;
  const form = useZodForm(schema, EMPTY);
  const creation = useCreatePartnerCredential({
    onSuccess: onCreated,
    // "Ya existe una credencial con ese nombre." has both "nombre" and "exist", so it goes to the
    // name field, where it can be corrected. A message with just one of the two kinds of word is
    // told as a general failure.
    onError(error) {
      if (isAboutName(error.message)) form.setError('name', { message: error.message });
      else tellFailure('No se pudo crear la credencial', error);
    },
  });

  // Tells `FormDialog` whether the credential was created. A rejected request becomes false
  // instead of being thrown on, because `onError` has already told the user about it.
  function save(values: z.output<typeof schema>) {
    if (values.scopes.length > 0)
      return creation.mutateAsync({ ...values, gymId }).then(
        () => true,
        () => false,
      );
    // A toast, because `ScopeBoxes` has no place for an error of its own. Nothing has been sent at
    // this point.
    toast.error('Selecciona al menos un permiso (scope)');
    return false;
  }

  return (
    <FormDialog
      keepValues
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="wide"
      title="Nueva credencial de integración"
      description={
        <>
          Nubo Desk generará un <code>client_id</code> + <code>client_secret</code> que el partner usará para
          autenticarse. El secret se muestra una sola vez.
        </>
      }
      submitLabel="Crear credencial"
      submitIcon={<Plus aria-hidden />}
      busyLabel="Creando..."
      onSubmit={save}
    >
      <FormField
        control={form.control}
        name="name"
        label="Nombre del partner *"
        hint="Único por gimnasio. Se usa como identificador legible internamente."
        className="col-span-full"
      >
        {(field) => (
          <Input {...field} autoFocus autoComplete="off" maxLength={LONGEST_PARTNER_NAME} placeholder="Ej: Nubo" />
        )}
      </FormField>
      <FormField
        control={form.control}
        name="webhookUrl"
        label="URL de webhooks del partner"
        optional
        hint="A dónde Nubo Desk entrega los webhooks firmados (y de su host se deriva el API del partner para consultas como trainer-stats). Déjalo vacío solo si el partner no usa webhooks — sin URL no hay entregas ni consultas."
        className="col-span-full"
      >
        {(field) => <Input {...field} autoComplete="off" inputMode="url" placeholder={SAMPLE_WEBHOOK_URL} />}
      </FormField>
      <Controller
        control={form.control}
        name="scopes"
        render={({ field }) => <ScopeBoxes chosen={field.value} onChange={field.onChange} disabled={form.isBusy} />}
      />
    </FormDialog>
  );
}

interface ScopeBoxesProps {
  chosen: readonly PartnerScope[];
  /**
   * Gets the whole new selection, not just the box that changed, so it can go straight to the form
   * field.
   */
  onChange: (chosen: PartnerScope[]) => void;
  disabled: boolean;
}

/**
 * A change filters `PARTNER_SCOPES` anew instead of adding to `chosen` or removing from it. The
 * result therefore keeps the constant's order and has no duplicates: with the third scope chosen,
 * ticking the first gives first, third, whatever the order of the clicks. For the box that
 * changed, `checked` decides; for the others, whether they were chosen before.
 */
const ScopeBoxes = ({ chosen, onChange, disabled }: ScopeBoxesProps) => (
  <fieldset className="col-span-full">
    <legend className="text-sm font-medium">{withRequiredMark('Permisos (scopes) *')}</legend>
    <p className="mt-0.5 mb-1 text-xs text-secondary">
      Restringen qué endpoints puede leer el partner. Cambiarlos después desde el backend; los tokens vigentes mantienen
      sus scopes hasta los 15 min de su expiración.
    </p>
    <div className="grid gap-x-4 sm:grid-cols-2">
      {PARTNER_SCOPES.map((scope) => (
        <LabeledCheckbox
          key={scope}
          disabled={disabled}
          checked={chosen.includes(scope)}
          onCheckedChange={(checked) =>
            onChange(PARTNER_SCOPES.filter((other) => (other === scope ? checked : chosen.includes(other))))
          }
          label={
            <>
              <code className="font-mono text-sm">{scope}</code>{' '}
              <span className="text-sm text-secondary">{PARTNER_SCOPE_LABELS[scope]}</span>
            </>
          }
        />
      ))}
    </div>
  </fieldset>
);
