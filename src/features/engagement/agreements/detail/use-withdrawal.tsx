/** Suspending, revoking and removing an accreditation, each after a confirmation. */
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import {
  useRevokeAccreditation,
  useSuspendAccreditation,
  useUnlinkAccreditation,
} from '../public/use-accreditation-changes';
import type { AgreementAccreditationRow } from '../public/use-accreditations';
import { reportOutcome } from '../report-outcome';

/**
 * The keys are the source of WithdrawalKind. A new entry also needs its own write in
 * useWithdrawal: the lookup in `writes` stops type-checking until it has one.
 */
const WITHDRAWALS = {
  suspend: {
    title: 'Suspender acreditación',
    text: (name: string) =>
      `${name} deja de recibir el beneficio y deja de contar para el tramo. Se puede revalidar después; las ventas ya cobradas no se tocan.`,
    done: 'Acreditación suspendida',
  },
  revoke: {
    title: 'Revocar acreditación',
    text: (name: string) =>
      `${name} deja de pertenecer al convenio. Queda el registro de que estuvo acreditado; las ventas ya cobradas no se tocan.`,
    done: 'Acreditación revocada',
  },
  unlink: {
    title: 'Quitar acreditación',
    text: (name: string) =>
      `Se borra el vínculo de ${name} con el convenio. Si sólo quieres que deje de aplicar, mejor revócalo: así queda la traza.`,
    done: 'Acreditación quitada',
  },
};

export type WithdrawalKind = keyof typeof WITHDRAWALS;

interface Withdrawal {
  kind: WithdrawalKind;
  link: AgreementAccreditationRow;
}

/**
 * Calling `ask` with a kind and a link only opens the question. Nothing is written until the user
 * confirms, and the caller has to render `confirmation` for the dialog to appear.
 */
export function useWithdrawal() {
  const { subject, show, dialog } = useDialogFor<Withdrawal>();
  // Hooks can't be called conditionally, so all three writes are prepared on each render and the
  // kind picks one later.
  const writes = { suspend: useSuspendAccreditation(), revoke: useRevokeAccreditation() };
  const unlink = useUnlinkAccreditation();

  const withdraw = ({ kind, link: { id } }: Withdrawal) =>
    reportOutcome(async () => {
      // Unlinking takes the bare id, the other two an object with a reason. The dialog asks for no
      // reason, so null is sent.
      await (kind === 'unlink' ? unlink.mutateAsync(id) : writes[kind].mutateAsync({ id, reason: null }));
      return WITHDRAWALS[kind].done;
    }, 'No se pudo completar');

  // Without a subject there is nothing to name in the title and text, so no dialog is rendered.
  const confirmation = subject && (
    <ConfirmDialog
      {...dialog}
      title={WITHDRAWALS[subject.kind].title}
      description={WITHDRAWALS[subject.kind].text(subject.link.memberName)}
      actionLabel="Confirmar"
      variant="danger"
      onConfirm={() => void withdraw(subject)}
    />
  );
  return { ask: show, confirmation };
}
