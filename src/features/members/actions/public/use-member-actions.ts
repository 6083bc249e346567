/** What staff start on one member, from the list's menu or from the member's page. */
import type { ActionError } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { requestFingerprint } from '@/common/people/fingerprint-request';
import { resyncAfterStatus } from '@/common/people/terminal-resync';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { terminalFailureText } from '@/common/rules/access/terminal-failure-text';
import { useServerAction, type ServerActionOptions } from '@/common/server/use-server-action';
import { toast } from '@/common/ui/feedback/toast';
import { type AnyMember, memberDisplayName, type MemberRecord } from '@/features/members/records/public/member-record';
import { explainUnknownMember, membersWritesService } from '@/features/members/records/public/members-writes-service';
import { otherBranchText } from '@/features/members/records/public/other-branch';
import { okResult, refusedResult, type ResultEnvelope, type SuccessEnvelope } from '@main/bridge/envelope';
import type { MemberSyncResult } from '@main/bridge/types/member-access.types';

/**
 * The keys of the table in `useMemberActions`. A new action here doesn't compile until it has an
 * entry there.
 */
export type MemberMenuAction =
  | 'view'
  | 'renew'
  | 'attendance'
  | 'suspend'
  | 'reactivate'
  | 'syncToAccessControl'
  | 'removeFromAccessControl'
  | 'registerFingerprint';

type MemberAnswer = ResultEnvelope<AnyMember, null>;

/**
 * `onSuccess` gets the whole success envelope, not the bare member, so callers read `data`.
 */
interface Callbacks {
  onSuccess?: (answer: SuccessEnvelope<AnyMember>) => void;
  onError?: (error: Error) => void;
}

/** Its `mutateAsync` takes the member's id and resolves to an envelope; it doesn't reject. */
function useMemberMutation(options: ServerActionOptions<string, AnyMember>, { onSuccess, onError }: Callbacks) {
  const action = useServerAction({
    ...options,
    // The member's id is the target, so that work on one member is told apart from work on
    // another.
    targetOf: (memberId) => memberId,
    explain: explainUnknownMember,
    // `useServerAction` hands over the bare member; it is wrapped again for callbacks that expect
    // an envelope.
    onSuccess: (member) => onSuccess?.(okResult(member)),
    onError,
  });
  // Both outcomes are mapped in a single `then`: a member becomes a success, and an error becomes
  // a refusal that keeps its message and code.
  const mutateAsync = (memberId: string): Promise<MemberAnswer> =>
    action.mutateAsync(memberId).then(okResult, (error: ActionError) => refusedResult(error.message, error.code));
  // The own `mutateAsync` has to come after the spread, or the one that rejects would take its
  // place.
  return { ...action, mutateAsync };
}

const useCheckInMember = (callbacks: Callbacks = {}) =>
  useMemberMutation(
    {
      send: membersWritesService.checkIn,
      failure: 'Error al registrar la asistencia',
      mayHaveHappened: 'la asistencia sí se haya registrado',
    },
    callbacks,
  );

const useSuspendMember = (callbacks: Callbacks = {}) =>
  useMemberMutation(
    {
      send: (memberId) => membersWritesService.suspend(memberId),
      failure: 'Error al suspender el socio',
      mayHaveHappened: 'el socio sí se haya suspendido',
    },
    callbacks,
  );

const useReactivateMember = (callbacks: Callbacks = {}) =>
  useMemberMutation(
    {
      send: membersWritesService.reactivate,
      failure: 'Error al reactivar el socio',
      mayHaveHappened: 'el socio sí se haya reactivado',
    },
    callbacks,
  );

/**
 * The success text is built from the member in the server's answer, not from the record that the
 * screen held.
 */
const toasts = (doneText: (member: AnyMember) => string): Callbacks => ({
  onSuccess: ({ data }) => toast.success(doneText(data)),
  onError: (error) => toast.error(error.message),
});

/** The turnstile follows the account. */
const afterStatus = (doneText: string, status: 'ACTIVE' | 'SUSPENDED'): Callbacks => ({
  ...toasts(() => doneText),
  // Replaces the `onSuccess` that the spread brought and keeps its `onError`. The resync isn't
  // awaited, because it may wait long for the new status to arrive by sync, and the action is done
  // before that. An answer without an id starts none.
  onSuccess({ data }) {
    toast.success(doneText);
    if (data?.id) void resyncAfterStatus(data.id, status);
  },
});

const askForFingerprint = (member: MemberRecord) =>
  requestFingerprint({ memberId: member.id, memberName: memberDisplayName(member) });

const isDone = async (answer: Promise<MemberAnswer>) => (await answer).success;

interface MemberActionsOptions {
  onRegisterFingerprintRequested?: (member: MemberRecord) => void;
  /** For a screen that asks first. */
  onRemoveFromAccessControlRequested?: (member: MemberRecord) => void;
}

/**
 * Everything a menu needs to act on a member. The server's actions report through their callbacks
 * and the terminals' through `workOnTerminals`, so callers get a boolean and needn't show a
 * message of their own.
 */
export function useMemberActions(options: MemberActionsOptions = {}) {
  const navigate = useAppNavigate();
  // The answer may hold no member, hence the empty object to take a name from.
  const checkIn = useCheckInMember(toasts((member) => `Asistencia registrada para ${memberDisplayName(member ?? {})}`));
  const suspend = useSuspendMember(afterStatus('Socio suspendido exitosamente', 'SUSPENDED'));
  const reactivate = useReactivateMember(afterStatus('Socio reactivado exitosamente', 'ACTIVE'));

  const registerFingerprint = options.onRegisterFingerprintRequested ?? askForFingerprint;

  // Runs one job on the terminals, shows its outcome as a toast and resolves to whether it was
  // done. `crash` is the text for what throws, and is the same as `failure` unless given.
  async function workOnTerminals(
    member: MemberRecord,
    work: () => Promise<ResultEnvelope<unknown>> | undefined,
    { done, failure, crash = failure }: { done: string; failure: string; crash?: string },
  ): Promise<boolean> {
    try {
      // Without the bridge on `window.api`, `work` gives undefined, which ends below as a failure
      // with the general text and not as a crash.
      const answer = await work();
      // Success needs a summary: an envelope that says success but carries none is treated as a
      // failure.
      const summary = answer?.success ? (answer.data as MemberSyncResult | null)?.summary : undefined;
      if (!summary) {
        const refused = answer?.success === false ? answer : undefined;
        const description = refused && (await otherBranchText(member.id, refused));
        // A refusal is shown in its own words where `terminalFailureText` finds some, with a
        // description if `otherBranchText` has one. Anything else gets the general text alone.
        toast.error((refused && terminalFailureText(refused)) || failure, { description });
        return false;
      }
      // A partial success is still done: one terminal out of two reads "1/2", and the result is
      // true.
      const count = `${summary.successCount}/${summary.totalDevices}`;
      toast.success(`${memberDisplayName(member)} ${done} ${count} dispositivo(s).`, { duration: 5000 });
      return true;
    } catch (error) {
      console.error(`[useMemberActions] ${crash}:`, error);
      toast.error(crash);
      return false;
    }
  }

  // Keyed by id and not by the record, since a list may hand over a new object for the same
  // member.
  const perMember = { targetOf: ({ id }: MemberRecord) => id };
  const terminalSync = useAction(
    (member: MemberRecord) =>
      workOnTerminals(member, () => window.api?.accessControl.syncMember(member.id), {
        done: 'sincronizado exitosamente en',
        failure: 'Error al sincronizar socio',
        crash: 'Error al sincronizar socio con control de acceso',
      }),
    perMember,
  );
  const terminalRemoval = useAction(
    (member: MemberRecord) =>
      workOnTerminals(member, () => window.api?.accessControl.removeMemberFromDevices(member.id), {
        done: 'eliminado exitosamente de',
        failure: 'Error al eliminar socio del control de acceso',
      }),
    perMember,
  );

  // The fingerprint is asked for before the terminals answer, so staff can go on with it
  // meanwhile.
  const syncToAccessControl = (member: MemberRecord) => {
    // A member who was never on a terminal has no fingerprint there either.
    if (!member.deviceEmployeeNo) registerFingerprint(member);
    return terminalSync.mutateAsync(member).catch(() => false);
  };
  // Starts the removal without asking. A screen that passes `onRemoveFromAccessControlRequested`
  // calls this once its question is confirmed.
  const handleRemoveFromAccessControl = (member: MemberRecord) =>
    terminalRemoval.mutateAsync(member).catch(() => false);

  // The results are of unknown type because navigating and opening a request have no outcome to
  // report. `handleMenuAction` therefore takes nothing but an explicit `false` as failure:
  // undefined counts as done.
  const actions: Record<MemberMenuAction, (member: MemberRecord) => unknown> = {
    view: ({ id }) => navigate(ROUTES.MEMBERS.DETAIL(id)),
    renew: ({ id }) => navigate(ROUTES.MEMBERS.RENEW(id)),
    // The envelope has to be reduced to its boolean here; a refused one is an object, not `false`,
    // and would pass for success.
    attendance: ({ id }) => isDone(checkIn.mutateAsync(id)),
    suspend: ({ id }) => isDone(suspend.mutateAsync(id)),
    reactivate: ({ id }) => isDone(reactivate.mutateAsync(id)),
    syncToAccessControl,
    removeFromAccessControl: options.onRemoveFromAccessControlRequested ?? handleRemoveFromAccessControl,
    registerFingerprint,
  };

  /** False when it failed; the user has then been told. */
  const handleMenuAction = async (action: MemberMenuAction, member: MemberRecord): Promise<boolean> =>
    (await actions[action](member)) !== false;

  // The removal is also returned by itself, because the menu's entry for it may lead to the
  // screen's question and not to the work.
  return { handleMenuAction, handleRemoveFromAccessControl };
}
