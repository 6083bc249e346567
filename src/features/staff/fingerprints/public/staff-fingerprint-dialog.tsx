/** Takes an employee's fingerprint, after making sure that the terminals know them. */
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { requestFingerprint } from '@/common/people/fingerprint-request';
import { isTerminalRefusal, terminalFailureText } from '@/common/rules/access/terminal-failure-text';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { answerOf } from '@/features/access-control/public/bridge-answer';
import { otherBranchText } from '@/features/members/records/public/other-branch';
import { type EnrollmentPreflightProblem, findEnrollmentProblem } from '../enrollment-preflight';
import { useEnsureAccessMember } from '../use-ensure-access-member';

/**
 * An employee may come without a user; `start` then refuses, because the access record is looked
 * up and created by user id.
 */
interface EmployeeFingerprintDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  employee: {
    user?: { id: string; name?: string | null; lastName?: string | null } | null;
    branchId?: string | null;
  };
}

/**
 * Kept as one object so that a step and the texts that belong to it change in the same update.
 * `isElsewhere` is looked at before `isRefused` when the title is chosen.
 */
interface Enrollment {
  step: 'confirm' | 'sync-error';
  problem: EnrollmentPreflightProblem | null;
  /** The access record, once it is known. */
  memberId: string | null;
  /** Why the terminals didn't take it. */
  detail: string;
  /** Their terminals are at another computer. */
  isElsewhere: boolean;
  /** A terminal answered, and its reason is the detail. */
  isRefused: boolean;
}

const START: Enrollment = {
  step: 'confirm',
  problem: null,
  memberId: null,
  detail: '',
  isElsewhere: false,
  isRefused: false,
};

/**
 * The keys are also the type of `busy`, so a new stage can't be set without a label for its
 * button.
 */
const BUSY_LABELS = { checking: 'Comprobando...', ensuring: 'Preparando...', registering: 'Sincronizando...' };

/**
 * Two dialogs share one flow. Confirming runs `prepare`: the check, then the access record, then
 * `register`. If the terminals take the record, the dialog closes and a capture is requested; if
 * not, the step becomes `sync-error`, whose button repeats `register` alone.
 */
export function EmployeeFingerprintDialog({ open, onOpenChange, employee }: EmployeeFingerprintDialogProps) {
  const [{ step, problem, memberId, detail, isElsewhere, isRefused }, setEnrollment] = useState(START);
  const [busy, setBusy] = useState<keyof typeof BUSY_LABELS | null>(null);
  const [wasOpen, setWasOpen] = useState(open);
  // State is set during the render, so React starts over with `START` before anything of the
  // previous attempt is painted. The reset happens on opening and not on closing, which leaves the
  // texts in place while the dialog goes away.
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setEnrollment(START);
  }
  const ensureAccessMember = useEnsureAccessMember();
  const { user, branchId = null } = employee;
  const name = [user?.name, user?.lastName].filter(Boolean).join(' ').trim();
  // Merges into the latest state. `prepare` and `register` go on across several awaits with the
  // values of an older render, and spreading those would undo changes made in between.
  const change = (changes: Partial<Enrollment>) => setEnrollment((last) => ({ ...last, ...changes }));

  /** A capture for somebody whom the terminals don't know would only fail in the end. */
  async function register(id: string) {
    setBusy('registering');
    const access = window.api?.accessControl;
    // Both flags are written on each failure, falling back to false, so a retry that fails for
    // another reason doesn't keep the earlier title.
    const fail = (detail: string, { isElsewhere = false, isRefused = false } = {}) =>
      change({ step: 'sync-error', detail, isElsewhere, isRefused });
    if (!access) return fail('El puente con el terminal no está disponible en esta plataforma.');
    const log = { log: '[Fingerprints] Registration failed:', message: '' };
    const answer = await answerOf(() => access.syncMember(id), log);
    if (!answer.success) {
      // The text about another branch wins over the terminal's own reason. With neither, the
      // detail is empty and its paragraph is left out.
      const otherBranch = await otherBranchText(id, answer);
      return fail(otherBranch ?? terminalFailureText(answer) ?? '', {
        isElsewhere: otherBranch !== undefined,
        isRefused: isTerminalRefusal(answer),
      });
    }
    // This is the prop itself and not the guarded version in `shared`, which ignores changes while
    // something is running, as it still is here.
    onOpenChange(false);
    requestFingerprint({ memberId: id, memberName: name || 'Sin nombre' });
  }

  async function prepare(userId: string) {
    setBusy('checking');
    // `problem` is the one on screen when the button was pressed. After a stopped service this
    // attempt restarts it first; a first attempt has no problem and passes false.
    const found = await findEnrollmentProblem(problem?.canRestartService ?? false);
    change({ problem: found });
    // Has to come before `ensureAccessMember`: the warning shown with a problem says that no
    // record has been created.
    if (found) return;
    setBusy('ensuring');
    try {
      const access = await ensureAccessMember({ userId, branchId });
      if (access.created) toast.success(`Registro de acceso creado para ${name}`);
      // Stored before the terminals are asked, because the retry in the second dialog does nothing
      // without the id.
      change({ memberId: access.memberId });
      await register(access.memberId);
    } catch (error) {
      // The step is still `confirm`, so pressing the button again goes through the whole
      // preparation, the check of the reader included.
      toast.error(messageForUser(error, 'No se pudo preparar el registro de acceso'));
    }
  }

  // Both buttons start their work here. A press while something runs is dropped, and `finally`
  // frees the dialog after a failure as well as after a success.
  async function run(steps: () => Promise<void>) {
    if (busy) return;
    await steps().finally(() => setBusy(null));
  }

  function start() {
    if (user?.id) return void run(() => prepare(user.id));
    toast.error('Este empleado no tiene un usuario vinculado; no se le puede registrar huella.');
    onOpenChange(false);
  }

  const shared = {
    isLoading: busy !== null,
    // Closing is ignored while a stage runs, so its result still finds the dialog open.
    onOpenChange(next: boolean) {
      if (!busy) onOpenChange(next);
    },
  };
  return (
    <>
      <ConfirmDialog
        {...shared}
        open={open && step === 'confirm'}
        title="Registrar huella"
        description={
          <>
            Se habilitará el acceso por torniquete para <b>{name}</b>. Si aún no tiene registro de acceso, se creará
            automáticamente.
            <br />
            No implica una membresía ni genera ningún cobro: el acceso vale mientras esté dado de alta como empleado.
          </>
        }
        actionLabel={busy ? BUSY_LABELS[busy] : problem ? 'Reintentar' : 'Continuar'}
        onConfirm={(event) => {
          // The flow decides when to close, after its awaits, so the default action of the click
          // is cancelled.
          event.preventDefault();
          start();
        }}
      >
        {problem && (
          <Alert kind="warning" title={problem.message}>
            No se ha creado ningún registro todavía.
          </Alert>
        )}
      </ConfirmDialog>
      <ConfirmDialog
        {...shared}
        open={open && step === 'sync-error'}
        title={
          isElsewhere
            ? 'Su huella se registra en otra sucursal'
            : isRefused
              ? 'El terminal no aceptó el registro'
              : 'El terminal no respondió'
        }
        description={
          isElsewhere ? (
            <>
              El registro de acceso de <b>{name}</b> ya está listo. Toma su huella en una computadora de su sucursal.
            </>
          ) : (
            <>
              El registro de acceso de <b>{name}</b> ya está listo, pero no se pudo enviar al terminal. Capturar la
              huella ahora fallaría tras unos quince segundos de espera, así que el flujo se detiene aquí.
            </>
          )
        }
        cancelLabel="Cerrar"
        actionLabel={busy ? BUSY_LABELS[busy] : 'Reintentar sincronización'}
        onConfirm={(event) => {
          event.preventDefault();
          // The access record already exists at this step, so just the sending to the terminals is
          // repeated, without checking the reader or creating anything.
          if (memberId) void run(() => register(memberId));
        }}
      >
        {isElsewhere ? (
          <Alert kind="warning">{detail}</Alert>
        ) : (
          <Alert kind="danger">
            {!isRefused && <p>Verifica que el terminal esté encendido y en línea, y reintenta la sincronización.</p>}
            {detail && <p>Detalle: {detail}</p>}
          </Alert>
        )}
      </ConfirmDialog>
    </>
  );
}
