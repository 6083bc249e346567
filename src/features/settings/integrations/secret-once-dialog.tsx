/** What the dialogs that show a secret once have in common: they close only once the operator has secured it. */
import { Eye, EyeOff } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { CopyButton } from '@/common/ui/controls/copy-button';
import type { CopyMessages } from '@/common/ui/controls/copy-text';
import { Alert } from '@/common/ui/feedback/alert';
import { Label } from '@/common/ui/fields/label';
import { FORM_DIALOG_CLASS, FormDialogBody, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { useStayOnPage } from './use-stay-on-page';

const NOT_SECURED = 'Copia o confirma que guardaste el secreto antes de cerrar';
const MOST_BULLETS = 40;

interface Secrets {
  /** A secret as it may be shown now. */
  shown: (secret: string) => string;
  /** Shows or hides all secrets of the dialog. */
  revealButton: ReactNode;
  secure: () => void;
}

interface SecretOnceDialogProps {
  title: string;
  description: ReactNode;
  warning: ReactNode;
  bundle: string;
  bundleCopied: CopyMessages['success'];
  /** The secret must be dropped then. */
  onClose: () => void;
  children: (secrets: Secrets) => ReactNode;
}

/** Mount it for one answer: it is open from the start. */
export function SecretOnceDialog(props: SecretOnceDialogProps) {
  const [isOpen, setIsOpen] = useState(true);
  const [isRevealed, setIsRevealed] = useState(false);
  const [isSecured, setIsSecured] = useState(false);
  const secure = () => setIsSecured(true);
  useStayOnPage(isOpen && !isSecured);

  const secrets: Secrets = {
    shown: (secret) => (isRevealed ? secret : '•'.repeat(Math.min(secret.length, MOST_BULLETS))),
    secure,
    revealButton: (
      <Button
        variant="neutral"
        className="aspect-square p-0"
        title={isRevealed ? 'Ocultar' : 'Mostrar'}
        aria-label={isRevealed ? 'Ocultar' : 'Mostrar'}
        icon={isRevealed ? <EyeOff aria-hidden /> : <Eye aria-hidden />}
        onClick={() => setIsRevealed(!isRevealed)}
      />
    ),
  };

  return (
    <Dialog
      open={isOpen}
      onOpenChange={(next) => isSecured && setIsOpen(next)}
      onOpenChangeComplete={(next) => next || props.onClose()}
    >
      <DialogContent size="wide" className={FORM_DIALOG_CLASS}>
        <FormDialogHeader title={props.title} description={props.description} />
        <FormDialogBody className="gap-y-3 pb-4">
          <Alert kind="warning" className="col-span-full">
            {props.warning}
          </Alert>
          {props.children(secrets)}
        </FormDialogBody>
        <DialogFooter hint={!isSecured && `${NOT_SECURED}.`}>
          {/* Not `disabled`, which would take the focus away. */}
          <Button variant="neutral" aria-disabled={isSecured || undefined} onClick={secure}>
            {isSecured ? 'Confirmado' : 'He guardado el secreto'}
          </Button>
          <CopyButton
            value={props.bundle}
            variant={isSecured ? 'neutral' : 'primary'}
            success={props.bundleCopied}
            onCopied={secure}
          >
            Copiar bundle (JSON)
          </CopyButton>
          <Button
            variant={isSecured ? 'primary' : 'neutral'}
            disabledReason={!isSecured && NOT_SECURED}
            onClick={() => setIsOpen(false)}
          >
            Cerrar
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

interface HandedOutValueProps {
  label: string;
  value: string;
  isSecret?: boolean;
  isCode?: boolean;
  note?: ReactNode;
  className?: string;
  /** Buttons after the value. */
  children?: ReactNode;
}

/** No input: a browser may write what stands in an input to its profile, to restore it with the page. */
export function HandedOutValue({
  label,
  value,
  isSecret,
  isCode = true,
  note,
  className,
  children,
}: HandedOutValueProps) {
  const id = useId();
  return (
    <div className={mergeClassNames('flex min-w-0 flex-col gap-1', className)}>
      <Label htmlFor={id} className={mergeClassNames(isSecret && 'text-warning')}>
        {label}
      </Label>
      <div className="flex items-start gap-2">
        <output
          id={id}
          aria-live="off"
          className={mergeClassNames(
            'min-h-9 min-w-0 flex-1 rounded-control border border-line bg-recessed px-3 py-1.5 break-all select-all',
            isCode && 'font-mono text-sm leading-5.5',
          )}
        >
          {value}
        </output>
        {children}
      </div>
      {note && <p className="text-xs text-secondary">{note}</p>}
    </div>
  );
}

interface CopyValueProps {
  value: string;
  /** Names what was copied: "Gym ID copiado al portapapeles". */
  what: string;
  /** Of the icon button. Without one the button reads "Copiar". */
  label?: string;
  onCopied?: () => void;
}

export const CopyValue = ({ value, what, label, onCopied }: CopyValueProps) => (
  <CopyButton value={value} iconOnly={Boolean(label)} success={`${what} copiado al portapapeles`} onCopied={onCopied}>
    {label}
  </CopyButton>
);
