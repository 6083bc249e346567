/** A button that copies a text, and says so only once the clipboard has it. */
import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { mergeClassNames } from '../class-names';
import { Button, type ButtonProps } from './button';
import { type CopyMessages, copyText } from './copy-text';

interface CopyButtonProps extends Omit<ButtonProps, 'value' | 'onClick' | 'icon' | 'linkTo' | 'asChild'>, CopyMessages {
  value: string;
  /** Replaces the label after copying: "Copiado", unless a `success` toast already says it. */
  copiedLabel?: string;
  copiedMs?: number;
  /** Shows the icon alone; the label remains the accessible name and the tooltip. */
  iconOnly?: boolean;
  /** Not called when the clipboard refuses. */
  onCopied?: () => void;
  children?: string;
}

export function CopyButton({
  value,
  success,
  failure,
  copiedLabel = success ? undefined : 'Copiado',
  copiedMs = 2000,
  iconOnly,
  onCopied,
  className,
  children = 'Copiar',
  ...look
}: CopyButtonProps) {
  // A new object for each copy restarts the timer.
  const [copied, setCopied] = useState<{ value: string } | null>(null);
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(null), copiedMs);
    return () => clearTimeout(timer);
  }, [copied, copiedMs]);

  async function copy() {
    const isWritten = await copyText(value, { success, failure });
    setCopied(isWritten ? { value } : null);
    if (isWritten) onCopied?.();
  }

  const isCopied = copied?.value === value;
  const label = (isCopied && copiedLabel) || children;
  return (
    <Button
      variant="neutral"
      title={iconOnly ? label : undefined}
      {...look}
      className={mergeClassNames(iconOnly && 'aspect-square p-0', className)}
      icon={isCopied ? <Check aria-hidden /> : <Copy aria-hidden />}
      onClick={() => void copy()}
    >
      <span aria-live="polite" className={iconOnly ? 'sr-only' : undefined}>
        {label}
      </span>
    </Button>
  );
}
