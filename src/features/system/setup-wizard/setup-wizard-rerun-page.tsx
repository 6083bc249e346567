/** Runs the wizard again over the program, from the station on: for a new printer or reader. */
import { useLayoutEffect } from 'react';
import { createPortal } from 'react-dom';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_SETTINGS } from '@/common/page/ways-back';
import { useOnboardingStore } from './onboarding-store';
import { OnboardingWizardSteps } from './onboarding-wizard-steps';

export const SetupWizardRerunPage = () => (
  <PermissionGuard
    access="settings.setup_wizard"
    fallback={<PermissionDenied subtitle="No tienes permisos para re-ejecutar el asistente" {...BACK_TO_SETTINGS} />}
  >
    <WizardOverProgram />
  </PermissionGuard>
);

function WizardOverProgram() {
  const { mode, setMode, goToStep } = useOnboardingStore();

  useLayoutEffect(() => {
    // What the wizard covers must not take the focus either.
    const program = document.getElementById('root');
    program?.setAttribute('inert', '');
    goToStep('station');
    setMode('rerun');
    return () => {
      program?.removeAttribute('inert');
      setMode('gate');
    };
  }, [goToStep, setMode]);

  return (
    mode === 'rerun' &&
    createPortal(
      <div className="fixed inset-0">
        <OnboardingWizardSteps />
      </div>,
      document.body,
    )
  );
}
