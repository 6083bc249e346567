/** One e-mail to each member of a batch. The server fills in each member's name, days and date. */
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { messageForUser } from '@/common/async/action-error';
import { BATCH_NOTICE_LIMITS } from '@/common/rules/membership/adjustments';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { formatCount } from '@/common/text/counts';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { useNotifyAdjustmentBatchMutation } from './use-adjustment-mutations';

interface NotifyBatchDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  batchId: string;
  /**
   * Only worded in the description; batchId settles who gets the e-mail.
   */
  totalSocios: number;
  /** The reason's label. */
  motivo: string;
  conCierre: boolean;
}

/**
 * A starting text that the user can edit. The {{…}} markers stay literal even inside the template
 * string, where only ${…} is replaced, and so reach the server for each member's data.
 */
function defaultBatchNoticeText(motivo: string, conCierre: boolean) {
  // The text about a closure leaves motivo out. The other one sets it in lower case to fit inside
  // the sentence, so "Cortesía" reads "(cortesía)".
  const news = conCierre
    ? 'Cerramos unos días por mantenimiento y no queremos que pierdas el tiempo que ya pagaste, así que te agregamos {{dias}} días.'
    : `Te agregamos {{dias}} días a tu membresía (${motivo.toLowerCase()}).`;
  return {
    subject: conCierre ? 'Te devolvemos los días del cierre' : 'Te regalamos días de membresía',
    body: ['Hola {{nombre}}:', news, 'Tu membresía ahora vence el {{vence}}.', 'Nos vemos pronto.'].join('\n\n'),
  };
}

const { subject: SUBJECT, body: BODY } = BATCH_NOTICE_LIMITS;
/**
 * Has no length rules: missing checks them and goes out as disabledReason, so a short text is
 * explained at the button.
 */
const schema = z.object({ subject: z.string(), body: z.string() });

export function NotifyBatchDialog(props: NotifyBatchDialogProps) {
  const form = useZodForm(schema, defaultBatchNoticeText(props.motivo, props.conCierre));
  // Subscribes to both fields, so missing is worked out again as the user types.
  const [subject, body] = useWatch({ control: form.control, name: ['subject', 'body'] });
  const network = useOnlineOnlyAction();
  const notifying = useNotifyAdjustmentBatchMutation();
  // Holds the first shortfall, or false if there is none. Spaces at the ends don't count, and a
  // short message is mentioned only once the subject is long enough. Being offline comes before
  // either, through the ?? in disabledReason.
  const missing =
    (subject.trim().length < SUBJECT.min && `El asunto necesita al menos ${SUBJECT.min} caracteres.`) ||
    (body.trim().length < BODY.min && `El mensaje necesita al menos ${BODY.min} caracteres.`);

  // A failure becomes a toast and false instead of a rejection, so FormDialog learns the outcome
  // from the returned value.
  async function send(text: z.output<typeof schema>) {
    try {
      // The client's notifyBatch builds its key from the batch id alone, so another attempt for
      // this batch has the same key, whatever the text says.
      const { sent, withoutEmail, failed } = await notifying.mutateAsync({ batchId: props.batchId, ...text });
      // Members who weren't reached don't make the sending a failure: with 40 sent, 3 without
      // e-mail and 0 failed, the toast is a success and its description names just the 3.
      const left = [
        withoutEmail > 0 && `${withoutEmail} no tienen correo capturado.`,
        failed > 0 && `${failed} no se pudieron enviar.`,
      ];
      toast.success(`Aviso enviado a ${formatCount(sent)} socios`, {
        description: left.filter(Boolean).join(' ') || undefined,
      });
      return true;
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo avisar a los socios'));
      return false;
    }
  }

  return (
    <FormDialog
      form={form}
      open={props.open}
      onOpenChange={props.onOpenChange}
      title="Avisar a los socios"
      description={`Se manda un correo por socio a los ${props.totalSocios} que recibieron días. Quien no tenga correo capturado no lo recibirá, y te decimos cuántos son al terminar.`}
      submitLabel="Enviar aviso"
      busyLabel="Enviando…"
      disabledReason={network.reason ?? missing}
      onSubmit={send}
    >
      <FormField control={form.control} name="subject" label="Asunto" mark="required" className="sm:col-span-2">
        {(field) => <Input {...field} maxLength={SUBJECT.max} />}
      </FormField>
      <FormField
        control={form.control}
        name="body"
        label="Mensaje"
        mark="required"
        className="sm:col-span-2"
        hint="{{nombre}}, {{dias}} y {{vence}} se sustituyen por los datos de cada socio, así que cada quien recibe SU fecha."
      >
        {(field) => <Textarea {...field} rows={9} maxLength={BODY.max} />}
      </FormField>
    </FormDialog>
  );
}
