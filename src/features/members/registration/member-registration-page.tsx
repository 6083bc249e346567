/** Registers a new member in four steps, which the keyboard alone can walk. */
import { ArrowLeft, ArrowRight, UserPlus } from 'lucide-react';
import { type FormEvent, type KeyboardEvent, type MouseEvent, useEffect, useRef } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { ROUTES } from '@/common/routing/routes';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { Card, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { onFirstClick } from '@/common/ui/double-clicks';
import { Alert } from '@/common/ui/feedback/alert';
import { GuardedEdits } from '@/common/ui/forms/unsaved-changes-guard';
import { DOUBLE_PRESS_MS } from '@/common/ui/held-enter';
import { useFirmasDelSocio } from '@/features/members/documents/public/member-document-states';
import { usePrefillEmailFromUrl } from '@/features/people/identity/public/prefill-email';
import { AgreementAccreditationBlock } from './agreement-accreditation-block';
import { IdentityStep } from './identity-step';
import type { KnownMember } from './known-member';
import { DocumentsStep, EmergencyContactStep, HealthStep } from './later-steps';
import { RegistrationStepIndicator } from './registration-step-indicator';
import { REGISTRATION_STEPS, type StepNumber } from './registration-steps';
import { RegistrationSuccessDialog } from './registration-success-dialog';
import { SameNameNotice } from './same-name-notice';
import { useMemberRegistration } from './use-member-registration';

/**
 * Walks one form through four steps and leaves the data, the validation and the saving to the
 * registration hook. Main button and Enter both submit the form: goOn moves to the next step, or
 * saves on the last one. Much of the rest steers the keyboard: effects place the focus after a
 * step, a save or a question, and two handlers drop the second half of a double press. Notices
 * about a known member, a shared name, a failure or a lost connection stand below the step,
 * whichever step is open.
 */
const BACK_TO_LIST = { backTo: ROUTES.MEMBERS.LIST, backLabel: 'Volver a Socios' };

/**
 * The form is a component of its own, so its hooks belong to it and run only when it is rendered,
 * not whenever this page is.
 */
export const MemberRegistrationPage = () => (
  <PermissionGuard
    access="members.new"
    fallback={
      <PermissionDenied
        subtitle="No tienes permisos para registrar nuevos socios"
        description="Necesitas permisos de creación en el módulo de Socios para acceder a esta página."
        {...BACK_TO_LIST}
      />
    }
  >
    <Page fill>
      <PageHeader
        title="Registro de Nuevo Socio"
        subtitle="Proceso guiado para dar de alta un nuevo socio del gimnasio"
        {...BACK_TO_LIST}
      />
      <RegistrationForm />
    </Page>
  </PermissionGuard>
);

/**
 * Step 4 is left out because its description depends on the documents found and is worked out in
 * the form.
 */
const STEP_DESCRIPTIONS: Record<Exclude<StepNumber, 4>, string> = {
  1: 'Ingresa los datos básicos del nuevo socio',
  2: 'Persona a contactar en caso de emergencia (recomendado pero no obligatorio)',
  3: 'Información sobre salud y objetivos fitness del socio',
};

/** What is to be corrected, else what is asked first. */
function focusFirst(content: HTMLElement | null): void {
  // Step 1 stays in the DOM while hidden and comes first there. Without the visibility check, its
  // first input would be found on step 2 or 3 and the focus would go nowhere.
  const firstOf = (selector: string) =>
    [...(content?.querySelectorAll<HTMLElement>(selector) ?? [])].find((control) => control.checkVisibility());
  // An invalid control wins even when it stands below valid ones: with a correct name and a wrong
  // phone, the phone gets the focus. Disabled inputs and those hidden from assistive technology
  // are passed over in the second search.
  const control = firstOf('[aria-invalid="true"]') ?? firstOf('input:enabled:not([aria-hidden]), [role="checkbox"]');
  control?.focus();
}

function RegistrationForm() {
  const registration = useMemberRegistration();
  const { identity, step, isBusy, submitError, knownMember } = registration;
  // Nobody is registered until the last step is submitted, so there is no member to pass yet.
  const documents = useFirmasDelSocio(null);
  const { connected } = useSyncStatus();
  // One of the two signs is enough. The result only shows the warning; it doesn't disable the
  // buttons, so the steps can still be filled in.
  const isOffline = useOnlineOnlyAction().blocked || !connected;
  const content = useRef<HTMLDivElement>(null);
  const mainButton = useRef<HTMLButtonElement>(null);
  const memberNotice = useRef<HTMLDivElement>(null);
  usePrefillEmailFromUrl(identity.prefillEmail);

  // Runs on the first render and after a step in either direction. Step 4 is left to the effect
  // further down, which has to wait for the saving and the question.
  useEffect(() => {
    if (step < 4) focusFirst(content.current);
  }, [step]);

  // Time of the last move forward. From -Infinity the gap to the first Enter is infinite, so that
  // one always passes. It is a ref because no drawing depends on it.
  const arrivedAt = useRef(-Infinity);
  // The second half of a double press would pass over a step that nobody has read yet.
  const ignoreSecondEnter = (event: KeyboardEvent<HTMLElement>) => {
    // React bubbles key events from dialogs to the form that renders them, even when their DOM
    // lies elsewhere. Those targets aren't inside the form's element, and their Enter must keep
    // working.
    if (!event.currentTarget.contains(event.target as Node)) return;
    // Cancelling the keydown stops the browser from submitting the form. After a step reached at
    // 5000 ms, an Enter at 5100 ms has a gap of 100 and is dropped if DOUBLE_PRESS_MS is larger
    // than that.
    if (event.key === 'Enter' && event.timeStamp - arrivedAt.current < DOUBLE_PRESS_MS) event.preventDefault();
  };
  // The browser counts quick clicks in detail: 1 for the first, 2 for the second, which is
  // cancelled here and submits nothing. A click made by the keyboard has 0 and passes.
  const ignoreSecondClick = (event: MouseEvent) => {
    if (event.detail > 1) event.preventDefault();
  };

  // The button loses the focus while it is disabled, and a dialog over the page has nowhere to return it.
  const isAsked = identity.dialogProps.open;
  // On the last step the focus goes to the link in the known member's notice if there is one, else
  // to the main button. The member's id is a dependency so that the focus also moves when that
  // notice appears without any change of step.
  useEffect(() => {
    if (step === 4 && !isBusy && !isAsked) (memberNotice.current?.querySelector('a') ?? mainButton.current)?.focus();
  }, [step, isBusy, isAsked, knownMember?.memberId]);

  const goOn = (event: FormEvent) => {
    // Comes before the check of the target, so that a submit bubbling up from a dialog doesn't
    // reload the page either.
    event.preventDefault();
    // React also bubbles the submit of a dialog that the success dialog has opened.
    if (event.target !== event.currentTarget) return;
    if (step === 4) return registration.submit();
    // Enter doesn't leave the field it is pressed in.
    identity.emailProps.onBlur();
    // Both fields get their blur handling whichever one has the focus, and before next() judges
    // the step.
    identity.phoneProps.onBlur();
    // Only a successful move starts the time in which a second Enter is ignored. After a refusal
    // the focus waits for the next frame, because the fields are marked invalid only once React
    // has drawn the errors.
    if (registration.next()) arrivedAt.current = event.timeStamp;
    else requestAnimationFrame(() => focusFirst(content.current));
  };

  // Loading and failure count as having documents: that there are none may be said only after a
  // read that succeeded and came back empty.
  const documentsDescription =
    documents.estados.length > 0 || documents.isLoading || documents.hasFailed
      ? 'Lo que el socio firmará al terminar el registro'
      : 'No hay documentos configurados para este gimnasio';
  // The main button is of type submit in every step, so clicks and Enter share the checks in goOn;
  // only the way back calls goTo directly. The ref for the main button is given to both variants
  // and so points to the one on screen.
  return (
    // eslint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- it only ignores keys
    <form
      noValidate
      onSubmit={goOn}
      onKeyDown={ignoreSecondEnter}
      className="mx-auto flex w-full max-w-5xl flex-col gap-3 lg:min-h-0"
    >
      <RegistrationStepIndicator step={step} isStepCompleted={registration.isStepValid} />
      <Card aria-labelledby="registration-step" className="lg:min-h-0">
        <CardHeader className="px-6">
          <CardTitle id="registration-step">
            {REGISTRATION_STEPS[step].title}
            {step === 2 && <span className="font-normal text-secondary"> (opcional)</span>}
          </CardTitle>
          <CardDescription>{step === 4 ? documentsDescription : STEP_DESCRIPTIONS[step]}</CardDescription>
        </CardHeader>
        <GuardedEdits edits={registration.edits}>
          <div ref={content} className="min-h-0 overflow-y-auto px-6 py-3">
            {/* Stays: an account that the server finds late is still asked about. */}
            <div hidden={step !== 1} className="grid gap-x-4 gap-y-1.5 sm:grid-cols-2">
              <IdentityStep identity={identity} photo={registration.photo} />
              <div className="col-span-full empty:hidden">
                <PermissionGuard access="members.new.agreement">
                  <AgreementAccreditationBlock {...registration.agreement} />
                </PermissionGuard>
              </div>
            </div>
            {step !== 1 && (
              <div className="grid gap-x-4 gap-y-1.5 sm:grid-cols-2">
                {step === 2 && <EmergencyContactStep {...registration} />}
                {step === 3 && <HealthStep {...registration} />}
                {step === 4 && <DocumentsStep documents={documents} />}
              </div>
            )}
          </div>
        </GuardedEdits>
        {isOffline && (
          <Alert kind="warning" title="Sin internet no se puede terminar el registro" className="mx-6 mb-4">
            Antes de guardar, el servidor comprueba que la persona no esté ya registrada. Puedes llenar los datos
            mientras vuelve la conexión: no se pierden.
          </Alert>
        )}
        <div ref={memberNotice}>{knownMember && <AlreadyMember member={knownMember} />}</div>
        {!knownMember && !identity.isLinked && !isBusy && (
          <SameNameNotice name={`${identity.values.firstName} ${identity.values.lastName}`} />
        )}
        {submitError && (
          <Alert kind="danger" title="Error al registrar el socio" className="mx-6 mb-4">
            {submitError}
          </Alert>
        )}
        <CardFooter className="justify-between px-6 py-3">
          <Button
            variant="neutral"
            icon={<ArrowLeft aria-hidden />}
            disabled={step === 1 || isBusy}
            onClick={onFirstClick(() => registration.goTo((step - 1) as StepNumber))}
          >
            Anterior
          </Button>
          <span>Paso {step} de 4</span>
          {step === 4 ? (
            <Button
              ref={mainButton}
              type="submit"
              icon={<UserPlus aria-hidden />}
              isLoading={isBusy}
              onClick={ignoreSecondClick}
            >
              {isBusy ? 'Registrando...' : 'Registrar Socio'}
            </Button>
          ) : (
            <Button
              ref={mainButton}
              type="submit"
              onClick={ignoreSecondClick}
              disabledReason={knownMember && `${knownMember.name} ya es socio del gimnasio`}
            >
              Siguiente
              <ArrowRight aria-hidden className="ml-1.5" />
            </Button>
          )}
        </CardFooter>
      </Card>
      <RegistrationSuccessDialog member={registration.registered} onClose={registration.forgetRegistered} />
    </form>
  );
}

/**
 * The link sits behind its own permission. Where it isn't shown, the notice is text alone and the
 * form's focus effect falls back to the main button. The hook for the disabled reason runs on each
 * render of this component, whether or not the guard shows the button.
 */
const AlreadyMember = ({ member: { memberId, name } }: { member: KnownMember }) => (
  <Alert
    kind="warning"
    title={`${name} ya es socio del gimnasio`}
    className="mx-6 mb-4"
    action={
      <PermissionGuard access="members.renew">
        <Button size="small" linkTo={ROUTES.MEMBERS.RENEW(memberId)} disabledReason={useNoSaleReason()}>
          Renovar su membresía
        </Button>
      </PermissionGuard>
    }
  >
    No hace falta registrarlo otra vez: renueva su membresía.
  </Alert>
);
