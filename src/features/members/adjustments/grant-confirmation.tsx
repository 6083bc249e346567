/** Asks before many members get days; for very many, the user types how many they are. */
import { useState } from 'react';
import { formatCount } from '@/common/text/counts';
import { Input } from '@/common/ui/fields/input';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { daysText } from './adjustment-texts';

/** Up to this many members get their days without a question. */
export const MAX_WITHOUT_CONFIRMATION = 25;
/**
 * Exactly 200 members still need just the button; from 201 on the count must be typed.
 */
const MAX_WITHOUT_TYPED_COUNT = 200;

interface GrantConfirmationProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  days: number;
  count: number;
  onConfirm: () => void;
}

export function GrantConfirmation({ open, onOpenChange, days, count, onConfirm }: GrantConfirmationProps) {
  const [typed, setTyped] = useState('');
  // Clears the text during render once the dialog is closed, so the next opening starts empty.
  // Testing for '' first keeps this from rendering in a loop.
  if (!open && typed !== '') setTyped('');
  const asksForCount = count > MAX_WITHOUT_TYPED_COUNT;
  // Everything but digits is dropped, so "1.250" and "1,250" both match a count of 1250.
  const isConfirmable = !asksForCount || typed.replace(/\D/g, '') === String(count);
  const confirm = () => {
    // Enter in the field gets here without passing through the button, so the typed count is
    // checked again. The test of open ignores a repeated Enter once the parent has closed the
    // dialog.
    if (!open || !isConfirmable) return;
    onOpenChange(false);
    onConfirm();
  };
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={onOpenChange}
      title={`¿Otorgar ${daysText(days)} a ${formatCount(count)} socios?`}
      description={`Se sumarán a la fecha de vencimiento de cada uno.${asksForCount ? ' Escribe el número para confirmar.' : ''}`}
      actionLabel="Sí, otorgar días"
      disabledReason={!isConfirmable && `Escribe ${count}`}
      onConfirm={confirm}
    >
      {asksForCount && (
        <Input
          inputMode="numeric"
          aria-label="Escribe el número de socios para confirmar"
          placeholder={String(count)}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return;
            // Keeps Enter from also submitting a form around the field.
            event.preventDefault();
            confirm();
          }}
        />
      )}
    </ConfirmDialog>
  );
}
