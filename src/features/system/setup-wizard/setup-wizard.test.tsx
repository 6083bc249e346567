/*
 * Drives the first-run gate and the rerun page through the rendered screen, against a fake
 * `window.api`. Its onboarding mocks share the `stored` state: `startAt` seeds it, `updateState`
 * merges patches into it, and `getState` and `complete` answer from it. A test that depends on a
 * certain step therefore seeds it before it opens the gate. Refusals are queued with the `Once`
 * variants, so the same click fails first and succeeds when it is repeated.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { useAuthStore } from '@/common/session/session';
import { renderScreen } from '@/common/testing/render-screen';
import { errorResult, okResult } from '@main/bridge/envelope';
import type { OnboardingPatch, OnboardingState, OnboardingStep } from '@main/bridge/types/onboarding.types';
import { useOnboardingStore } from './onboarding-store';
import { FirstRunGate } from './public/first-run-gate';
import { SetupWizardRerunPage } from './setup-wizard-rerun-page';

const DISK_FULL = errorResult('ONBOARDING_ERROR', 'disk full');

/** This computer's state, as the main process keeps it. */
let stored: OnboardingState;

/**
 * Created once for the file; `beforeEach` gives them their normal answers again before each test.
 */
const onboarding = {
  getState: vi.fn(),
  updateState: vi.fn(),
  complete: vi.fn(),
};
const updateConfig = vi.fn();

/**
 * One step is done and one skipped from the start, so that a test can see whether a later patch
 * keeps what was recorded before.
 */
function startAt(lastStep: OnboardingStep) {
  stored = { status: 'in_progress', lastStep, steps: { account: 'done', station: 'skipped' } } as OnboardingState;
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  // The store outlives a single test, so a step or draft would otherwise leak into the next one.
  useOnboardingStore.setState(useOnboardingStore.getInitialState());
  onboarding.getState.mockImplementation(async () => okResult(stored));
  onboarding.updateState.mockImplementation(async ({ lastStep, steps }: OnboardingPatch) => {
    // Merges `steps` key by key: with `account` and `station` seeded, a patch of `{ fingerprint:
    // 'skipped' }` leaves three entries.
    stored = { ...stored, lastStep: lastStep!, steps: { ...stored.steps, ...steps } };
    return okResult(stored);
  });
  onboarding.complete.mockImplementation(async () => okResult({ ...stored, status: 'completed' }));
  updateConfig.mockResolvedValue(okResult({}));
  Object.assign(window, {
    rawChannelBridge: {},
    api: {
      onboarding,
      workstation: {
        // The printer list below fails, so `POS-58` is a saved printer that is never detected,
        // which the station test relies on.
        getConfig: async () => okResult({ workstationName: 'Caja 1', printerName: 'POS-58', autoPrintTicket: true }),
        updateConfig,
      },
      printer: { getAvailablePrinters: async () => errorResult('PRINTER_ERROR', 'no spooler') },
      health: { getSnapshot: async () => errorResult('HEALTH_ERROR', 'no health') },
    },
  });
  // Vitest runs the function returned from `beforeEach` as clean-up after the test.
  return () => {
    delete window.api;
    delete window.rawChannelBridge;
  };
});

const openProgram = () => renderScreen(<FirstRunGate>the program</FirstRunGate>, { session: 'untouched' });

// The last column is the expected number of `console.error` calls: no bridge at all is silent, a
// bridge without `onboarding` is logged once.
test.each([
  ['a plain browser', () => delete window.rawChannelBridge, 0],
  ['a bridge that knows no set-up', () => Object.assign(window, { api: {} }), 1],
])('%s opens the program at once', async (_, change, complaints) => {
  change();
  const screen = await openProgram();
  await expect.element(screen.getByText('the program')).toBeVisible();
  expect(console.error).toHaveBeenCalledTimes(complaints);
});

test('a state that can not be read opens neither program nor wizard until it can', async () => {
  startAt('terminal');
  // Only the first read fails. The retry gets `stored`, so the terminal's heading shows that the
  // second answer was used.
  onboarding.getState.mockResolvedValueOnce(errorResult('ONBOARDING_ERROR', 'file is locked'));
  const screen = await openProgram();
  await expect.element(screen.getByText('file is locked')).toBeVisible();
  // `query()` looks once without waiting, so it has to follow the awaited message.
  expect(screen.getByText('the program').query()).toBeNull();
  await screen.getByRole('button', { name: 'Reintentar' }).click();
  await expect.element(screen.getByRole('heading', { name: 'Terminal de control de acceso' })).toBeVisible();
});

test('a refused step says so and stays; the last one too', async () => {
  startAt('fingerprint');
  const screen = await openProgram();
  const heading = screen.getByRole('heading', { level: 1 });
  // Refuses the first click only; the heading must stay the same until the second one.
  onboarding.updateState.mockResolvedValueOnce(DISK_FULL);
  await screen.getByRole('button', { name: 'Configurar después' }).click();
  await expect.element(screen.getByText('Revisa que haya espacio en el disco').first()).toBeVisible();
  await expect.element(heading).toHaveTextContent('Lector de huellas USB');

  await screen.getByRole('button', { name: 'Configurar después' }).click();
  await expect.element(heading).toHaveTextContent('¡Todo listo!');
  expect(stored.steps).toMatchObject({ account: 'done', station: 'skipped', fingerprint: 'skipped' });

  const finish = screen.getByRole('button', { name: 'Comenzar a usar Nubo Desk' });
  // The last step goes through `complete`, not `updateState`, so its refusal is queued there. Its
  // message is expected word for word, whereas `disk full` above had to become a hint about disk
  // space.
  onboarding.complete.mockResolvedValueOnce(errorResult('PREVIEW_WRITE_BLOCKED', 'Estás viendo la app'));
  await finish.click();
  await expect.element(screen.getByText('Estás viendo la app').first()).toBeVisible();
  await finish.click();
  await expect.element(screen.getByText('the program')).toBeVisible();
});

test('the station keeps a printer that is switched off, and is left only once it is saved', async () => {
  startAt('station');
  updateConfig.mockResolvedValueOnce(errorResult('WORKSTATION_ERROR', 'No se pudo escribir'));
  const screen = await openProgram();
  const name = screen.getByLabelText('Nombre de la estación');
  await expect.element(name).toHaveFocus();
  await expect.element(screen.getByText('POS-58 (no detectada)')).toBeVisible();
  // Blanks alone count as no name.
  await name.fill('   ');
  await expect.element(screen.getByRole('button', { name: 'Continuar' })).toBeDisabled();

  await name.fill(' Recepción ');
  // Going back and forth keeps what was typed.
  await screen.getByRole('button', { name: 'Atrás' }).click();
  await expect.element(screen.getByLabelText('Email')).toBeVisible();
  // This page names no server.
  await expect.element(screen.getByText('Falta la configuración del gimnasio')).toBeVisible();
  // Returns through the store, as the account step would ask for a sign-in first.
  useOnboardingStore.getState().goToStep('station');
  // The draft keeps its blanks; they are trimmed on submitting, hence the plain `Recepción` in
  // `saved`.
  await expect.element(name).toHaveValue(' Recepción ');
  await screen.getByRole('button', { name: 'Continuar' }).click();
  await expect.element(screen.getByText('No se pudo escribir').first()).toBeVisible();
  await screen.getByRole('button', { name: 'Continuar' }).click();
  await expect.element(screen.getByRole('heading', { level: 1 })).toHaveTextContent('Terminal');
  const saved = { workstationName: 'Recepción', printerName: 'POS-58', autoPrintTicket: true };
  // The refused call and the repeated one carry the same values, so the failure lost nothing from
  // the form.
  expect(updateConfig.mock.calls).toEqual([[saved], [saved]]);
});

test('a sign-in that fails names the server, whose address may be wrong on a new computer', async () => {
  startAt('account');
  // From here on any `fetch` rejects, in the session check as in the sign-in.
  vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('fetch failed'));
  await useAuthStore.getState().checkExistingSession();
  const screen = await openProgram();
  await screen.getByLabelText('Email').fill('ana@gym.test');
  await screen.getByLabelText('Contraseña', { exact: true }).fill('secreta');
  await screen.getByRole('button', { name: 'Iniciar sesión' }).click();
  await expect.element(screen.getByText('Servidor: 127.0.0.1:4600')).toBeVisible();
});

test('a name that was typed in an earlier run of the wizard does not replace the stored one', async () => {
  const first = await renderScreen(<SetupWizardRerunPage />);
  const name = first.getByLabelText('Nombre de la estación');
  await name.fill('Bodega');
  await first.getByRole('button', { name: 'Atrás' }).click();
  // Once the field is gone, going back has already put `Bodega` into the store as a draft. The
  // second run shows `Caja 1` only if that draft was dropped in between.
  await expect.element(name).not.toBeInTheDocument();
  await first.unmount();

  const second = await renderScreen(<SetupWizardRerunPage />);
  await expect.element(second.getByLabelText('Nombre de la estación')).toHaveValue('Caja 1');
});
