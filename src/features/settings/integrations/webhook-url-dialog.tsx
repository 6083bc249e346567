/** Sets where a partner receives its webhooks. Only support can take an address away again. */
import { Webhook } from 'lucide-react';
import { z } from 'zod';
import { isWebhookUrl } from '@/common/rules/partners/partner-credentials';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { PartnerCredential } from './partner-credentials-service';
import { tellFailure, useUpdatePartnerCredential } from './use-partner-credentials';

/**
 * Serves as the placeholder below and isn't a value: a field left empty still fails the
 * validation.
 */
export const SAMPLE_WEBHOOK_URL = 'https://app.tupartner.example/api/v1/gym/webhooks/korvane';
export const NOT_A_URL = 'Debe ser una URL http(s) válida';

/**
 * Trimming comes first, so a field of spaces becomes empty and is refused as missing. The
 * refinement lets the empty string through on purpose: Zod runs it even after `min` has failed,
 * and the field would otherwise collect a second message about an invalid address.
 */
const schema = z.object({
  webhookUrl: z
    .string()
    .trim()
    .min(1, 'La URL es obligatoria (para deshabilitar webhooks, contacta al equipo)')
    .refine((url) => url === '' || isWebhookUrl(url), NOT_A_URL),
});

interface WebhookUrlDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  credential: PartnerCredential;
}

/**
 * An address can be set or replaced here but not removed, since the schema refuses an empty one.
 * The form passes on the trimmed address, and the id and the gym are added to it on submitting:
 * the id for the request, the gym for reading the list again.
 */
export function WebhookUrlDialog({ open, onOpenChange, credential }: WebhookUrlDialogProps) {
  const { id, gymId, name, webhookUrl } = credential;
  // A credential without an address has null, which a text input can't hold, so the form starts
  // with an empty string.
  const form = useZodForm(schema, { webhookUrl: webhookUrl ?? '' });
  const update = useUpdatePartnerCredential({
    onSuccess: () =>
      toast.success('URL de webhooks actualizada', {
        description: 'Las entregas y consultas al partner usan la URL nueva desde ahora.',
      }),
    // The title is used when the write surely failed. When no answer came, `tellFailure` replaces
    // it, as the address may have been saved.
    onError: (error) => tellFailure('No se pudo actualizar la URL', error),
  });
  // `mutateAsync` rejects on failure, so the submit handler maps both outcomes to true or false.
  // The rejection can be swallowed there because `onError` above has already told the operator.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title="Configurar webhooks"
      description={
        <>
          Receptor de webhooks de <b>{name}</b>. A esta URL Nubo Desk entrega los eventos firmados, y de su host se
          deriva el API del partner (consultas como trainer-stats).
        </>
      }
      submitLabel="Guardar URL"
      submitIcon={<Webhook aria-hidden />}
      busyLabel="Guardando..."
      onSubmit={(values) =>
        update.mutateAsync({ ...values, id, gymId }).then(
          () => true,
          () => false,
        )
      }
    >
      <FormField control={form.control} name="webhookUrl" label="URL de webhooks *" className="col-span-full">
        {(field) => <Input {...field} autoFocus autoComplete="off" inputMode="url" placeholder={SAMPLE_WEBHOOK_URL} />}
      </FormField>
    </FormDialog>
  );
}
