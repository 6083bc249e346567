import { type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { QUERY_KEYS, refreshQueries } from '@/common/query-keys';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { toast } from '@/common/ui/feedback/toast';
import { type AnyMember, memberDisplayName, type MemberRecord } from '@/features/members/records/public/member-record';
import { membersWritesService } from '@/features/members/records/public/members-writes-service';
/** What staff start on one member, from the list's menu or from his own page. */
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { MemberSyncResult } from '@main/bridge/types/access-control.types';

export type MemberMenuAction =
  | 'view'
  | 'renew'
  | 'attendance'
  | 'suspend'
  | 'reactivate'
  | 'syncToAccessControl'
  | 'removeFromAccessControl'
  | 'registerFingerprint';

/** Also when the server refused: then the screen may have shown something old. */
const refreshMember = (cache: QueryClient, memberId: string) =>
  refreshQueries(cache, QUERY_KEYS.MEMBERS.DETAIL(memberId), QUERY_KEYS.MEMBERS.LIST(), QUERY_KEYS.MEMBERS.STATS());

type MemberAnswer = ResultEnvelope<AnyMember, null>;

interface Callbacks {
  onSuccess?: (answer: MemberAnswer) => void;
  onError?: (error: Error) => void;
}

function useMemberMutation(write: (memberId: string) => Promise<MemberAnswer>, { onSuccess, onError }: Callbacks) {
  const cache = useQueryClient();
  return useMutation({
    mutationFn: write,
    onSuccess: async (answer, memberId) => {
      await refreshMember(cache, memberId);
      onSuccess?.(answer);
    },
    onError,
  });
}

export const useCheckInMember = (callbacks: Callbacks = {}) =>
  useMemberMutation(membersWritesService.checkIn, callbacks);

export const useSuspendMember = (callbacks: Callbacks = {}) =>
  useMemberMutation((memberId) => membersWritesService.suspend(memberId), callbacks);

export const useReactivateMember = (callbacks: Callbacks = {}) =>
  useMemberMutation(membersWritesService.reactivate, callbacks);

/** Tells how it went: in the answer's own words where it has some. */
const telling = (done: (answer: MemberAnswer) => string, failure: string): Callbacks => ({
  onSuccess: (answer) => (answer.success ? toast.success(done(answer)) : toast.error(answer.error.message || failure)),
  onError: (error) => toast.error(error.message || failure),
});

const isDone = (write: Promise<MemberAnswer>) =>
  write.then(
    ({ success }) => success,
    () => false,
  );

interface MemberActionsOptions {
  onRegisterFingerprintRequested?: (member: MemberRecord) => void;
  /** For a screen that asks first. */
  onRemoveFromAccessControlRequested?: (member: MemberRecord) => void;
}

export function useMemberActions(options: MemberActionsOptions = {}) {
  const navigate = useAppNavigate();
  const cache = useQueryClient();
  const underWay = useRef(new Set<string>()).current;
  const [fingerprintMember, setFingerprintMember] = useState<MemberRecord | null>(null);
  const checkIn = useCheckInMember(
    telling(
      (answer) => `Asistencia registrada para ${memberDisplayName(answer.data ?? {})}`,
      'Error al registrar la asistencia',
    ),
  );
  const suspend = useSuspendMember(telling(() => 'Socio suspendido exitosamente', 'Error al suspender el socio'));
  const reactivate = useReactivateMember(telling(() => 'Socio reactivado exitosamente', 'Error al reactivar el socio'));

  const registerFingerprint = options.onRegisterFingerprintRequested ?? setFingerprintMember;

  async function workOnTerminals(
    member: MemberRecord,
    work: () => Promise<ResultEnvelope<unknown>> | undefined,
    { done, failure, crash = failure }: { done: string; failure: string; crash?: string },
  ): Promise<boolean> {
    try {
      const answer = await work();
      const summary = answer?.success ? (answer.data as MemberSyncResult | null)?.summary : undefined;
      if (!summary) {
        toast.error((answer?.success === false && answer.error.message) || failure);
        return false;
      }
      const count = `${summary.successCount}/${summary.totalDevices}`;
      toast.success(`${memberDisplayName(member)} ${done} ${count} dispositivo(s).`, { duration: 5000 });
      await refreshMember(cache, member.id);
      return true;
    } catch (error) {
      console.error(`[useMemberActions] ${crash}:`, error);
      toast.error(crash);
      return false;
    }
  }

  const syncToAccessControl = (member: MemberRecord) => {
    // Who was never on a terminal has no fingerprint there either.
    if (!member.deviceEmployeeNo) registerFingerprint(member);
    return workOnTerminals(member, () => window.api?.accessControl.syncMember(member.id), {
      done: 'sincronizado exitosamente en',
      failure: 'Error al sincronizar socio',
      crash: 'Error al sincronizar socio con control de acceso',
    });
  };

  const handleRemoveFromAccessControl = (member: MemberRecord) =>
    workOnTerminals(member, () => window.api?.accessControl.removeMemberFromDevices(member.id), {
      done: 'eliminado exitosamente de',
      failure: 'Error al eliminar socio del control de acceso',
    });

  const actions: Record<MemberMenuAction, (member: MemberRecord) => unknown> = {
    view: ({ id }) => navigate(ROUTES.MEMBERS.DETAIL(id)),
    renew: ({ id }) => navigate(ROUTES.MEMBERS.RENEW(id)),
    attendance: ({ id }) => isDone(checkIn.mutateAsync(id)),
    suspend: ({ id }) => isDone(suspend.mutateAsync(id)),
    reactivate: ({ id }) => isDone(reactivate.mutateAsync(id)),
    syncToAccessControl,
    removeFromAccessControl: options.onRemoveFromAccessControlRequested ?? handleRemoveFromAccessControl,
    registerFingerprint,
  };

  /** False when it failed, of which the user then knows. */
  async function handleMenuAction(action: MemberMenuAction, member: MemberRecord): Promise<boolean> {
    // Pressed again while the server is slow: one visit is one attendance.
    const name = `${action} ${member.id}`;
    if (underWay.has(name)) return false;
    underWay.add(name);
    try {
      return (await actions[action](member)) !== false;
    } finally {
      underWay.delete(name);
    }
  }

  return {
    handleMenuAction,
    handleRemoveFromAccessControl,
    showFingerprintModal: fingerprintMember !== null,
    selectedMemberForFingerprint: fingerprintMember,
    closeFingerprintModal: () => setFingerprintMember(null),
  };
}
