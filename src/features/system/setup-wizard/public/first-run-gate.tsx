/** Stands before the whole program until this computer has been set up. */
import { CircleAlert, RotateCw } from 'lucide-react';
import { lazy, Suspense, useEffect, useState, type ReactNode } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { BrandMark } from '@/common/brand-mark';
import { isDesktopApp } from '@/common/desktop-app';
import { Button } from '@/common/ui/controls/button';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { Notice } from '@/common/ui/feedback/notice';
import { useOnboardingStore } from '../onboarding-store';

/** Fetched by the few starts that show it. */
const OnboardingWizardSteps = lazy(async () => ({
  default: (await import('../onboarding-wizard-steps')).OnboardingWizardSteps,
}));

/**
 * Decides at the start whether the program, a splash, an error or the wizard is shown. knowsSetup
 * settles whether there is an onboarding bridge to ask, and without one the children are rendered
 * unchecked. Otherwise SetupGate reads the state into the shared store and follows its status.
 * When the wizard's last step stores "completed", the children take its place with no navigation.
 */
function knowsSetup(): boolean {
  if (!isDesktopApp()) return false;
  if (window.api?.onboarding) return true;
  console.error('[FirstRunGate] window.api.onboarding no disponible — preload desactualizado; gate deshabilitado');
  return false;
}

export function FirstRunGate({ children }: { children: ReactNode }) {
  // Passed as a function and not called, so React asks once when the gate mounts. The answer stays
  // fixed, and later renders don't log the missing bridge again.
  const [isNeeded] = useState(knowsSetup);
  return isNeeded ? <SetupGate>{children}</SetupGate> : children;
}

function SetupGate({ children }: { children: ReactNode }) {
  // The selector builds a new array on each call, so useShallow compares the items instead. Moving
  // between steps changes none of these four and leaves the gate alone.
  const [status, hydrating, error, hydrate] = useOnboardingStore(
    useShallow(({ state, hydrating, hydrateError, hydrate }) => [state?.status, hydrating, hydrateError, hydrate]),
  );
  // void keeps the promise from being returned, since React takes an effect's return value for its
  // cleanup. hydrate catches its own failures and puts them in the store.
  useEffect(() => void hydrate(), [hydrate]);

  // Has to come before the splash: after a failed first read there is still no status, so the next
  // check would show the splash for good. Retrying clears the error at once, which brings the
  // splash back during the read.
  if (error !== null)
    return (
      <main role="alert" className="glass-canvas flex h-full">
        <Notice
          icon={<CircleAlert aria-hidden className="text-danger!" />}
          title="No se pudo leer el estado de configuración"
          description={error}
          action={
            <Button variant="neutral" outline autoFocus icon={<RotateCw aria-hidden />} onClick={hydrate}>
              Reintentar
            </Button>
          }
        />
      </main>
    );
  // The store starts with hydrating true, so the splash already covers the render before the
  // effect runs. Calling hydrate again with the program open would also land here and unmount the
  // children.
  if (hydrating || !status) return <Splash />;
  if (status === 'completed') return children;
  return (
    <Suspense fallback={<Splash />}>
      <OnboardingWizardSteps />
    </Suspense>
  );
}

/** Comes into sight only when the wait is worth a word: usually it is over before. */
const Splash = () => (
  <main className="glass-canvas flex h-full flex-col items-center justify-center gap-4">
    <div className="flex flex-col items-center gap-4 transition-opacity delay-300 starting:opacity-0">
      <BrandMark className="size-12 text-2xl" />
      <LoadingSpinner />
    </div>
  </main>
);
