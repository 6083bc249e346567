/** The frame of the dialogs that give days, and what they show of a preview and of a result. */
import { Snowflake } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { useTodayDateString } from '@/common/clock/use-today';
import type { AdjustmentApplyResult, SkipCounts } from '@/common/rules/membership/adjustments';
import { countOf } from '@/common/text/counts';
import { Alert } from '@/common/ui/feedback/alert';
import { FORM_DIALOG_CLASS, FormDialogBody, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { DialogContent } from '@/common/ui/overlays/dialog';
import { UnreadAtFirst } from '@/common/ui/overlays/unread-at-first';
import { skipsOf, stillExpiredText } from './adjustment-texts';

interface DaysDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** It can't be closed meanwhile. */
  mustStay: boolean;
  /** What the user typed and isn't sent yet. */
  edits: object;
  title: string;
  description: string | false;
  children: ReactNode;
}

/** Not a `FormDialog`: these have two actions, and their result takes the place of the form. */
export const DaysDialog = ({ open, onOpenChange, mustStay, edits, title, description, children }: DaysDialogProps) => (
  <GuardedDialog open={open} mustStay={mustStay} edits={edits} onOpenChange={onOpenChange}>
    <DialogContent className={FORM_DIALOG_CLASS}>
      <FormDialogHeader title={title} description={description} />
      {children}
    </DialogContent>
  </GuardedDialog>
);

interface DaysFormProps {
  onSubmit: () => void;
  /** The fields can't change meanwhile. */
  isBusy: boolean;
  /** Stays in view under the fields, which may scroll. */
  notices: ReactNode;
  footer: ReactNode;
  children: ReactNode;
}

export function DaysForm({ onSubmit, isBusy, notices, footer, children }: DaysFormProps) {
  const form = useRef<HTMLFormElement>(null);
  // The control that had the focus is disabled now; the keyboard must stay in the dialog.
  useEffect(() => {
    if (isBusy) form.current?.focus();
  }, [isBusy]);
  return (
    <form
      ref={form}
      tabIndex={-1}
      noValidate
      className="flex min-h-0 flex-col outline-none"
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      <FormDialogBody>
        <fieldset disabled={isBusy} className="contents">
          {children}
        </fieldset>
      </FormDialogBody>
      <div className="flex shrink-0 flex-col gap-2 px-6 pt-1 pb-3 empty:hidden">{notices}</div>
      {footer}
    </form>
  );
}

interface PreviewNoticeProps {
  title: string;
  skipped: SkipCounts;
  /** Follows the line of the frozen members. */
  frozenRemark: string;
  children?: ReactNode;
}

export const PreviewNotice = ({ title, skipped, frozenRemark, children }: PreviewNoticeProps) => (
  <Alert title={title}>
    {skipsOf(skipped).map(({ reason, count, phrase }) => (
      <p key={reason}>
        {reason === 'FROZEN' && <Snowflake aria-hidden className="mr-1 inline size-3.5 align-[-2px]" />}
        {countOf(count, 'queda fuera', 'quedan fuera')}: {phrase}
        {reason === 'FROZEN' && frozenRemark}.
      </p>
    ))}
    {children}
  </Alert>
);

export const ResultLines = ({ headline, children }: { headline: string; children: ReactNode }) => (
  <div role="status" className="flex min-h-0 flex-col gap-2 overflow-y-auto px-6 pb-5">
    <UnreadAtFirst />
    <p className="text-lg font-semibold">{headline}</p>
    {children}
  </div>
);

export function StillExpiredNotice({ served }: { served: AdjustmentApplyResult['applied'] }) {
  const text = stillExpiredText(served, useTodayDateString());
  return text && <Alert kind="warning">{text}</Alert>;
}

export const TerminalsFollowLine = () => (
  <p className="text-sm text-secondary">
    La entrada del gimnasio se actualiza en segundo plano; con muchos socios puede tardar unos minutos.
  </p>
);
