/** The window's one client of the fingerprint reader: its state, the guided capture, and the upload to the terminals. */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { pause } from '@/common/async/pause';
import { terminalFailureText } from '@/common/rules/access/terminal-failure-text';
import { toast } from '@/common/ui/feedback/toast';
import { otherBranchText } from '@/features/members/records/public/other-branch';
import { errorMessageOr } from '@main/bridge/envelope';
import type { FingerprintEnrollmentState, FingerprintServiceStatus } from '@main/bridge/types/fingerprint.types';
import { tellUploaded, uploadWhenRegistered } from '../fingerprints/upload-fingerprint';

const FINGERPRINT_STATUS_POLL_MS = 4000;
const ENROLLMENT_POLL_MS = 500;

const NO_PROBLEMS = {
  personaFaltante: null as string | null,
  terminalSinRespuesta: null as string | null,
  huellaDuplicada: null as string | null,
  /** Of any other kind: the screen has no remedy to offer, but the finger isn't stored. */
  fallaDeRegistro: null as { text: string; description: string | undefined } | null,
};

type RemediedProblem = Exclude<keyof typeof NO_PROBLEMS, 'fallaDeRegistro'>;

/** The upload's failures that a screen can offer a remedy for, with the text for one that comes without a message. */
const PROBLEMS: Record<string, [RemediedProblem, string] | undefined> = {
  FINGERPRINT_DUPLICATE: ['huellaDuplicada', 'Esta huella ya está registrada para otra persona.'],
  DEVICE_UNREACHABLE: ['terminalSinRespuesta', 'El terminal no responde.'],
  PERSON_NOT_ON_DEVICE: ['personaFaltante', 'La persona ya no está registrada en el terminal.'],
};

const NO_CAPTURE = {
  ...NO_PROBLEMS,
  capturedFingerprint: null as string | null,
  captureQuality: null as number | null,
  enrollmentState: 'IDLE' as FingerprintEnrollmentState,
  enrollmentMessage: '',
  captureCount: 0,
};

const INITIAL = {
  ...NO_CAPTURE,
  status: null as FingerprintServiceStatus | null,
  totalCaptures: 3,
  isCapturing: false,
  isEnrolling: false,
  isUploading: false,
  isRestarting: false,
  isResyncing: false,
};

type State = typeof INITIAL;
type BusyFlag = 'isCapturing' | 'isUploading' | 'isRestarting' | 'isResyncing';

const reader = () => window.api!.fingerprint;
const messageOf = (error: unknown) => errorMessageOr(error, 'Error desconocido');

function refuse(
  text: string,
  { description, stays }: { description?: string | undefined; stays?: boolean } = {},
): false {
  toast.error(text, { description, ...(stays && { duration: Infinity }) });
  return false;
}

const freeReader = () =>
  reader()
    .cancelEnrollment()
    .catch((error: unknown) => console.error('Error cancelling enrollment:', error));

export function useFingerprintCapture() {
  const [state, setState] = useState(INITIAL);
  const update = (changes: Partial<State>) => setState((current) => ({ ...current, ...changes }));
  /** The guided capture that is running. An earlier one, which was cancelled, sees by it that it must stop. */
  const enrollment = useRef<object | null>(null);
  const isMounted = useRef(false);

  async function checkStatus(refresh = false): Promise<void> {
    try {
      const answer = await reader().getStatus(refresh);
      if (answer.success && answer.data) update({ status: answer.data });
    } catch (error) {
      console.error('Error checking fingerprint status:', error);
    }
  }

  const pollStatus = useEffectEvent(checkStatus);
  useEffect(() => {
    isMounted.current = true;
    // oxlint-disable-next-line react/set-state-in-effect -- the state is set only once the answer has come
    void pollStatus(true);
    // Without a probe, which would abort a capture in progress.
    const timer = setInterval(() => void pollStatus(), FINGERPRINT_STATUS_POLL_MS);
    return () => {
      isMounted.current = false;
      clearInterval(timer);
      if (enrollment.current) void freeReader();
      enrollment.current = null;
    };
  }, []);

  async function whileBusy<T>(flag: BusyFlag, work: () => Promise<T>, onException: (error: unknown) => T): Promise<T> {
    update({ [flag]: true });
    try {
      return await work();
    } catch (error) {
      return onException(error);
    } finally {
      update({ [flag]: false });
    }
  }

  function keepTemplate(template: string | undefined, quality: number | undefined): void {
    // In one update: the toast renders at once, and the upload's button must not appear while it is still disabled.
    update({ capturedFingerprint: template || null, captureQuality: quality || null, isEnrolling: false });
    toast.success('Huella capturada exitosamente');
  }

  const restartService = () =>
    whileBusy(
      'isRestarting',
      async () => {
        const answer = await reader().restartService();
        await checkStatus();
        if (!answer.success) return refuse(answer.error.message || 'No se pudo reiniciar el servicio de huellas');
        toast.success('Servicio de huellas reiniciado');
        return true;
      },
      (error) => refuse(`Error al reiniciar el servicio: ${messageOf(error)}`),
    );

  const capture = () =>
    whileBusy(
      'isCapturing',
      async () => {
        const answer = await reader().capture();
        if (!answer.success || !answer.data.success)
          return (
            refuse((answer.success ? answer.data.error : answer.error.message) || 'Error al capturar huella') || null
          );
        keepTemplate(answer.data.fingerprint, answer.data.quality);
        return answer.data;
      },
      (error) => refuse(`Error al capturar huella: ${messageOf(error)}`) || null,
    );

  async function followEnrollment(isWanted: () => boolean): Promise<boolean> {
    for (; isWanted(); await pause(ENROLLMENT_POLL_MS)) {
      const answer = await reader().getEnrollmentStatus();
      if (!answer.success || !answer.data || !isWanted()) continue;
      const { state: enrollmentState, message, captureCount, totalCaptures, template, quality, error } = answer.data;
      update({ enrollmentState, enrollmentMessage: message, captureCount, totalCaptures });
      // A daemon that isn't running answers with a code in `error` and the text in `message`.
      if (enrollmentState === 'ERROR')
        return refuse((/^[A-Z_]+$/.test(error ?? '') ? message : error) || 'Error en el enrollment');
      if (enrollmentState === 'COMPLETE') keepTemplate(template, quality);
      if (enrollmentState === 'CANCELLED') toast.info(message || 'Enrollment cancelado');
      if (enrollmentState === 'COMPLETE' || enrollmentState === 'CANCELLED') return enrollmentState === 'COMPLETE';
    }
    return false;
  }

  /** Three touches. True when a template was captured. */
  async function startEnrollment(): Promise<boolean> {
    if (enrollment.current) return false;
    const own = (enrollment.current = {});
    const isWanted = () => enrollment.current === own;
    const fail = (enrollmentMessage: string, prefix = '') => {
      update({ enrollmentState: 'ERROR', enrollmentMessage });
      return refuse(prefix + enrollmentMessage);
    };
    update({ ...NO_CAPTURE, isEnrolling: true });
    try {
      const started = await reader().startEnrollment();
      if (!started.success || !started.data.success)
        return (
          isWanted() &&
          fail((started.success ? started.data.error : started.error.message) || 'Error al iniciar enrollment')
        );
      // The cancellation may have overtaken the start, and the reader would stay taken.
      if (!isWanted()) void freeReader();
      else update({ enrollmentState: 'WAITING_FINGER', enrollmentMessage: 'Coloque su dedo en el lector' });
      return await followEnrollment(isWanted);
    } catch (error) {
      return fail(messageOf(error), 'Error en enrollment: ');
    } finally {
      if (isWanted()) {
        enrollment.current = null;
        update({ isEnrolling: false });
      }
    }
  }

  async function cancelEnrollment(): Promise<void> {
    enrollment.current = null;
    await freeReader();
    update({ ...NO_CAPTURE, isEnrolling: false });
  }

  /** Once the screen is gone, a toast takes the place of its problem box, and stays like it. */
  function showProblem(problem: RemediedProblem, text: string): false {
    update({ [problem]: text });
    return !isMounted.current && refuse(text, { stays: true });
  }

  /** Once the toast has gone, the screen would show only that the finger was captured, as if it were registered. */
  function refuseUpload(text: string, description?: string): false {
    update({ fallaDeRegistro: { text, description } });
    return refuse(text, { description, stays: !isMounted.current });
  }

  /** A failure keeps the template, so that it can be sent again. */
  async function uploadToDevice(memberId: string, fingerPrintID = 1): Promise<boolean> {
    const template = state.capturedFingerprint;
    if (!template) return refuse('No hay huella capturada');
    update(NO_PROBLEMS);
    return whileBusy(
      'isUploading',
      async () => {
        const answer = await uploadWhenRegistered(memberId, template, fingerPrintID);
        if (answer.success) {
          tellUploaded(memberId, answer.data);
          update({ capturedFingerprint: null, captureQuality: null });
          return true;
        }
        const { code, message } = answer.error;
        const problem = PROBLEMS[code];
        return problem
          ? showProblem(problem[0], message || problem[1])
          : refuseUpload(
              message || 'Error al registrar huella en dispositivo',
              await otherBranchText(memberId, answer),
            );
      },
      (error) => refuseUpload(`Error al registrar huella: ${messageOf(error)}`),
    );
  }

  async function resyncAndUpload(memberId: string, fingerPrintID = 1): Promise<boolean> {
    const notRegistered = (text: string) =>
      showProblem('personaFaltante', text || 'No se pudo volver a dar de alta a la persona en el terminal.');
    const isRegistered = await whileBusy(
      'isResyncing',
      async () => {
        const answer = await window.api!.accessControl.syncMember(memberId);
        if (answer.success) return true;
        return notRegistered((await otherBranchText(memberId, answer)) ?? terminalFailureText(answer) ?? '');
      },
      (error) => notRegistered(errorMessageOr(error, '')),
    );
    return isRegistered && uploadToDevice(memberId, fingerPrintID);
  }

  return {
    ...state,
    checkStatus,
    restartService,
    capture,
    startEnrollment,
    cancelEnrollment,
    uploadToDevice,
    resyncAndUpload,
    clearCapture: () => update(NO_CAPTURE),
  };
}

export type FingerprintCapture = ReturnType<typeof useFingerprintCapture>;
