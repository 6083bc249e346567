/** A dialog that sends the technician one text. */
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { LONGEST_REASON } from '@/common/rules/orders/message-limits';
import type { ButtonVariant } from '@/common/ui/controls/button-variants';
import { toast } from '@/common/ui/feedback/toast';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { AYUDA_DE_TEXTO_LIBRE } from '../records/order-texts';

const schema = z.object({ text: z.string().trim() });
const SHORTEST_TEXT = 3;

interface MessageDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: string;
  description: string;
  label: string;
  placeholder: string;
  submitLabel: string;
  variant?: ButtonVariant;
  /** Shown while the text is too short. Without it the text may be left out. */
  missing?: string;
  /** Why nothing can be sent any more. Nothing counts while the own text is on its way. */
  blocked?: string | false | null;
  /** Answers false when it wasn't done, and has told why. */
  send: (text: string) => Promise<unknown>;
  success: string;
}

export function MessageDialog(props: MessageDialogProps) {
  const { label, placeholder, missing, blocked, send, success, ...dialog } = props;
  const form = useZodForm(schema, { text: '' });
  const text = useWatch({ control: form.control, name: 'text' });
  return (
    <FormDialog
      {...dialog}
      form={form}
      size="narrow"
      disabledReason={(!form.isBusy && blocked) || (text.trim().length < SHORTEST_TEXT && missing)}
      onSubmit={async (values) => {
        if ((await send(values.text)) === false) return false;
        toast.success(success);
        return true;
      }}
    >
      <FormField
        control={form.control}
        name="text"
        label={label}
        mark="required"
        optional={!missing}
        hint={AYUDA_DE_TEXTO_LIBRE}
      >
        {(field) => <Textarea {...field} rows={3} maxLength={LONGEST_REASON} placeholder={placeholder} />}
      </FormField>
    </FormDialog>
  );
}
