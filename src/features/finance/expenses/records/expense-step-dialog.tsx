/** Asks before one step in an expense's life, with or without a comment. It stays open while the step runs or fails. */
import type { ReactNode } from 'react';
import { z } from 'zod';
import type { ButtonVariant } from '@/common/ui/controls/button-variants';
import { toast } from '@/common/ui/feedback/toast';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';

interface ExpenseStepDialogProps {
  title: string;
  description: ReactNode;
  commentField?: { label: string; placeholder: string };
  cancelLabel?: string;
  submitLabel: string;
  busyLabel?: string;
  variant: ButtonVariant;
  /** Gets no comment when it was left blank. */
  run: (comment: string | undefined) => Promise<unknown>;
  successText: string;
  onClose: () => void;
}

const schema = z.object({ comment: z.string().trim() });

/** Mount it for each opening. */
export function ExpenseStepDialog({ commentField, run, successText, onClose, ...look }: ExpenseStepDialogProps) {
  const form = useZodForm(schema, { comment: '' });

  async function save({ comment }: z.output<typeof schema>) {
    await run(comment || undefined);
    toast.success(successText);
  }

  return (
    <FormDialog {...look} form={form} open onOpenChange={onClose} size="narrow" onSubmit={save}>
      {commentField && (
        <FormField control={form.control} name="comment" label={commentField.label}>
          {(field) => <Textarea {...field} rows={3} placeholder={commentField.placeholder} />}
        </FormField>
      )}
    </FormDialog>
  );
}
