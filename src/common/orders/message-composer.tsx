/** Writes to the provider of an order, with files. */
import { Paperclip, SendHorizontal } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useAction } from '../async/use-action';
import { useFileChooser } from '../files/use-file-chooser';
import { LONGEST_MESSAGE } from '../rules/orders/message-limits';
import { mensajeDeError } from '../server/server-error';
import { useOnlineOnlyAction } from '../server/use-online-only-action';
import { Button } from '../ui/controls/button';
import { toast } from '../ui/feedback/toast';
import { Textarea } from '../ui/fields/textarea';
import { useDialogEdits } from '../ui/forms/user-changes';
import { useFocusWhenBack } from '../ui/hooks/use-focus-when-back';

/**
 * Handed to `renderFiles`, which draws the files while the composer keeps the list. `remove` needs
 * the same File object that came in `files`, since it compares by identity and not by name.
 */
interface ChosenFiles {
  files: readonly File[];
  remove: (file: File) => void;
  disabled: boolean;
}

interface MessageComposerProps<Stored> {
  /** The field's accessible name. */
  label: string;
  placeholder: string;
  /** Of the button that chooses files, with what the chooser offers. */
  attachLabel: string;
  accept: string;
  /** Of files in one message. */
  limit: number;
  /** What the files are, in plural. */
  what: string;
  /** How the chosen files show. */
  renderFiles: (chosen: ChosenFiles) => ReactNode;
  /**
   * Called once for a file as long as it succeeds; its result is kept for later attempts at the
   * same message.
   */
  upload: (file: File) => Promise<Stored>;
  send: (text: string, files: readonly Stored[]) => Promise<unknown>;
}

/**
 * Keeps the draft, uploads its files and passes the results to `send`. `Stored` is whatever
 * `upload` resolves to; the composer never looks inside it.
 */
export function MessageComposer<Stored>(props: MessageComposerProps<Stored>) {
  const { label, attachLabel, limit } = props;
  const { blocked, reason } = useOnlineOnlyAction();
  const [text, setText] = useState('');
  const [files, setFiles] = useState<readonly File[]>([]);
  useDialogEdits({ text, files });
  // A repetition must send the same files, or the server would take it for another message.
  const [stored] = useState(() => new Map<File, Stored>());

  const sending = useAction(
    async () => {
      // One upload at a time, each remembered as soon as it ends. If the third of three files
      // fails, the first two are already in the map and the next attempt uploads just the third.
      for (const file of files) if (!stored.has(file)) stored.set(file, await props.upload(file));
      // Follows the order of `files`, not of the map, which may also hold a file removed after a
      // failed attempt. The loop above has given each file its entry.
      await props.send(
        text,
        files.map((file) => stored.get(file)!),
      );
    },
    {
      // The draft is emptied only here, so after a failure the text and the files are still there
      // to send again.
      onSuccess: () => {
        setText('');
        setFiles([]);
        stored.clear();
      },
      onError: (error) =>
        toast.error(mensajeDeError(error, 'el mensaje sí se haya enviado', 'No se pudo enviar el mensaje')),
    },
  );
  const isSending = sending.isPending;
  const isClosed = blocked || isSending;
  const isEmpty = text.trim() === '' && files.length === 0;
  // The checks are repeated here because Ctrl+Enter in the field does not pass through the button
  // and its disabled state. Blank text is enough when there is a file.
  const send = () => {
    if (!isEmpty && !isClosed) sending.mutate(undefined);
  };

  const chooser = useFileChooser({
    accept: props.accept,
    multiple: true,
    // Adds to the files already chosen and keeps the earliest. With a limit of 3, two files and
    // two more make four: the notice shows and the last one is dropped.
    onFiles: (chosen) => {
      const all = [...files, ...chosen];
      if (all.length > limit) toast.info(`Máximo ${limit} ${props.what} por mensaje.`);
      setFiles(all.slice(0, limit));
    },
  });
  // The field is disabled while a message is being sent, which takes the focus from it; the hook
  // follows that state.
  const field = useFocusWhenBack<HTMLTextAreaElement>(isSending);

  return (
    <>
      {files.length > 0 &&
        props.renderFiles({
          files,
          remove: (file) => setFiles(files.filter((other) => other !== file)),
          disabled: isSending,
        })}
      <div className="flex items-end gap-2">
        <Textarea
          ref={field}
          rows={2}
          maxLength={LONGEST_MESSAGE}
          aria-label={label}
          placeholder={blocked ? 'Sin conexión: el mensaje se envía con internet' : props.placeholder}
          disabled={isClosed}
          value={text}
          onChange={(event) => setText(event.target.value)}
          onKeyDown={(event) => {
            // Enter alone still starts a new line; only with Ctrl or Cmd does it send.
            if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
            event.preventDefault();
            send();
          }}
        />
        {chooser.input}
        <Button
          variant="neutral"
          outline
          className="w-9 px-0"
          icon={<Paperclip aria-hidden />}
          aria-label={attachLabel}
          title={reason ? undefined : attachLabel}
          disabledReason={reason}
          disabled={isSending}
          onClick={chooser.open}
        />
        <Button
          variant="neutral"
          className="w-9 px-0"
          icon={<SendHorizontal aria-hidden />}
          aria-label="Enviar"
          title={reason ? undefined : 'Enviar (Ctrl+Enter)'}
          isLoading={isSending}
          disabledReason={reason}
          disabled={isEmpty}
          onClick={send}
        />
      </div>
    </>
  );
}
