/** The gym's answer to what a technician asked for. */
import { useState } from 'react';
import { useResponderEspera } from '../../maintenance-portal';
import { MessageDialog } from './message-dialog';

type Decision = 'APPROVED' | 'REJECTED';

/**
 * Only REJECTED has `missing`, which makes MessageDialog hold back the button until the text has
 * three characters. An approval can go out without a word.
 */
const TEXTS = {
  APPROVED: {
    title: 'Aprobar lo que pidió el técnico',
    description: 'El técnico sigue cuando tenga lo que necesita y retoma la orden en su portal.',
    placeholder: 'Adelante, la compramos nosotros',
    submitLabel: 'Aprobar',
    success: 'Aprobado: el técnico lo verá en su portal',
  },
  REJECTED: {
    title: 'No aprobar',
    description: 'Dile por qué o qué alternativa propones.',
    placeholder: 'Busca una alternativa más barata',
    submitLabel: 'No aprobar',
    success: 'Respuesta enviada al técnico',
    missing: 'Escribe por qué no.',
    variant: 'warning',
  },
} as const;

interface HoldResponseDialogProps {
  order: { id: string };
  /** Null: closed. */
  decision: Decision | null;
  onOpenChange: (open: boolean) => void;
}

/**
 * The parent opens and closes it through `decision`; the answer that is sent comes from `shown`,
 * the same value that picks the texts.
 */
export function HoldResponseDialog({ order, decision, onOpenChange }: HoldResponseDialogProps) {
  const answering = useResponderEspera();
  // Shown until the dialog has faded out.
  const [shown, setShown] = useState<Decision>('APPROVED');
  // Set while rendering, so React renders again with the right texts before anything is painted.
  // Null is passed over, and the comparison ends the repetition.
  if (decision && decision !== shown) setShown(decision);
  return (
    <MessageDialog
      {...TEXTS[shown]}
      open={decision !== null}
      onOpenChange={onOpenChange}
      label="Mensaje para el técnico"
      send={(note) => answering.mutateAsync({ id: order.id, decision: shown, note })}
    />
  );
}
