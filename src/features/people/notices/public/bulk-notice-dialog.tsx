/** One notice through the member app to many members of the list. */
import { type SubmitEvent, useEffect, useRef, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { describeUnresolved } from '@/common/rules/notices/placeholders';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { FORM_DIALOG_CLASS, FormDialogBody, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { AudienceSummary } from '../bulk/audience-summary';
import { NoticeTextFields } from '../sending/notice-text-fields';
import { useAudience } from '../sending/use-audience';
import { useNoticeSender } from '../sending/use-notice-sender';
import { useOpeningKey } from '../sending/use-opening-key';

/**
 * The dialog and its form share these props, but the form reads only the open flag and its
 * callback live; the candidates and their description are kept from its first render.
 */
interface BulkNoticeDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** User ids, not member ids. */
  candidatos: readonly string[];
  /** Completes "Para los socios …", as in "con la membresía vencida". */
  descripcionFiltro: string;
}

export function BulkNoticeDialog(props: BulkNoticeDialogProps) {
  // The ids are joined so that they compare by value: a new array with the same ids still gives
  // "a,b". The result is the form's React key, so a new key drops the typed text and mounts an
  // empty form.
  const opening = useOpeningKey(props.open, props.candidatos.join());
  return (
    <Dialog open={props.open} onOpenChange={(next) => props.onOpenChange(next)}>
      <DialogContent className={FORM_DIALOG_CLASS}>
        <BulkNoticeForm key={opening} {...props} />
      </DialogContent>
    </Dialog>
  );
}

/**
 * Asks for the audience of the candidates and sends to the eligible ids in that answer, not to the
 * candidates themselves. Title and body go out trimmed, and the sender hook gets the callback that
 * closes the dialog.
 */
function BulkNoticeForm({ open, onOpenChange, ...props }: BulkNoticeDialogProps) {
  // The list forgets its selection while the dialog is still fading out.
  const [{ candidatos, descripcionFiltro }] = useState(props);
  const [text, setText] = useState({ title: '', body: '' });
  const preview = useAudience(candidatos);
  const { guard, send, isSending } = useNoticeSender('broadcast', text, () => onOpenChange(false));
  const maySend = usePermissionGuard({ module: 'members', permissionLevel: 'update' }).hasAccess;

  // Without an audience the list is empty, which disables the fields and the button, so nothing
  // can be sent before somebody is known to be reachable.
  const eligible = preview.audience?.eligible ?? [];
  const reachesSomeone = eligible.length > 0;
  const unresolved = describeUnresolved(text.title, text.body);

  const titleField = useRef<HTMLInputElement>(null);
  // A disabled input cannot take focus, so this waits until the title is enabled. The dependency
  // is the boolean: a change from 5 eligible members to 4 does not pull the cursor back to the
  // title.
  useEffect(() => {
    if (reachesSomeone) titleField.current?.focus();
  }, [reachesSomeone]);

  function submit(event: SubmitEvent) {
    event.preventDefault();
    // Repeats the conditions of the button, because a form can also be submitted with Enter, even
    // when the button is not rendered for lack of permission. The check of open covers the time in
    // which the dialog fades out.
    if (!open || !maySend || !reachesSomeone) return;
    if (unresolved) toast.error('El aviso todavía tiene datos sin resolver.');
    else send(eligible, { title: text.title.trim(), body: text.body.trim() });
  }

  // Unresolved placeholders come before the guard's message. Empty text is no alert: a form just
  // opened shows that message as the footer's hint instead.
  const problem = unresolved
    ? `Falta resolver: ${unresolved}. Un aviso a varios socios no puede llevar datos de una persona.`
    : !guard.ok && guard.reason !== 'empty' && guard.message;
  return (
    <form noValidate onSubmit={submit} className="flex min-h-0 flex-col">
      <FormDialogHeader title="Avisar a varios socios" description={`Para los socios ${descripcionFiltro}.`} />
      <FormDialogBody className="sm:grid-cols-1">
        <div className="mb-2.5">
          <AudienceSummary {...preview} />
        </div>
        <NoticeTextFields
          text={text}
          onChange={(changes) => setText({ ...text, ...changes })}
          titleProps={{
            ref: titleField,
            placeholder: 'Tu membresía está por vencer',
            disabled: !reachesSomeone,
            readOnly: isSending,
          }}
          bodyProps={{
            rows: 3,
            placeholder: 'Pasa a recepción a renovar y no pierdas tu lugar.',
            disabled: !reachesSomeone,
            readOnly: isSending,
          }}
        />
      </FormDialogBody>
      {problem && (
        <Alert kind="danger" className="mx-6 mb-3 shrink-0">
          {problem}
        </Alert>
      )}
      <DialogFooter hint={reachesSomeone && !guard.ok && guard.reason === 'empty' && guard.message}>
        <DialogCancel />
        {maySend && (
          <Button type="submit" isLoading={isSending} disabled={!reachesSomeone || !guard.ok || Boolean(unresolved)}>
            {isSending ? 'Enviando…' : reachesSomeone ? `Enviar a ${eligible.length}` : 'Enviar'}
          </Button>
        )}
      </DialogFooter>
    </form>
  );
}
