/*
 * Renders the interface, or single parts of it, in a real browser and checks how it behaves around
 * failures, sign-ins and lost connections. Some tests mount components and look at the page, while
 * others drive the shared query client directly and count calls. The console's errors go to one
 * mock that is emptied before each test, so a test can compare the log exactly. The query client,
 * the session, the page address and the bridge on `window` outlive a test; those that change the
 * address or the bridge put them back when they finish.
 */
import { onlineManager, QueryObserver } from '@tanstack/react-query';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { signInWith } from '@/common/testing/fake-session';
import { openTestReplica } from '@/common/testing/test-replica';
import { toast } from '@/common/ui/feedback/toast';
import { Toaster } from '@/common/ui/feedback/toaster';
import { AppErrorBoundary } from './app-error-boundary';
import { AppRoot } from './app-root';
import { MainProcessToasts } from './main-process-toasts';
import { queryClient } from './query-client';

const logged = vi.fn();

// The reset drops the calls of earlier tests; without it the exact comparison of the log further
// down would fail.
beforeEach(() => {
  logged.mockReset();
  vi.spyOn(console, 'error').mockImplementation(logged);
});

test('nobody signed in meets the sign-in screen; without a replica the interface says what is missing', async () => {
  // The session must be set before the first render, because the gate reads it while drawing.
  signInWith({}, { isAuthenticated: false });
  const { adapter } = await openTestReplica();
  const whole = await render(<AppRoot powerSyncAdapter={adapter} />);
  await expect.element(whole.getByRole('button', { name: 'Iniciar Sesión' })).toBeVisible();
  await whole.unmount();

  // With no adapter and no bridge there is no replica to use. The provider's failure reaches the
  // error boundary, which shows its message below the general title.
  const bare = await render(<AppRoot />);
  await expect.element(bare.getByText('Algo salió mal')).toBeVisible();
  await expect.element(bare.getByText(/^\[PowerSync\] Falta/)).toBeVisible();
});

test('a screen that fails to render leaves its message and a way to start again, on another page', async () => {
  const address = location.href;
  const opened = vi.fn<(address: string) => void>();
  // A real reload would tear down the page that runs the tests. The listener cancels it and
  // records its address, but lets other navigations pass, such as those that
  // `history.replaceState` causes.
  const keepTestPage = (event: NavigateEvent) => {
    if (event.navigationType !== 'reload') return;
    event.preventDefault();
    opened(event.destination.url);
  };
  navigation.addEventListener('navigate', keepTestPage);
  Object.assign(window, { rawChannelBridge: {} });
  // Cleans up even if an expectation fails, so later tests don't inherit the bridge, the listener
  // or the address.
  onTestFinished(() => {
    delete window.rawChannelBridge;
    navigation.removeEventListener('navigate', keepTestPage);
    history.replaceState(null, '', address);
  });
  // Starts on an inner page, so that the address recorded later proves that the reload leaves it.
  history.replaceState(null, '', '#/members/7?tab=documents');
  const Broken = () => {
    throw new Error('no member 7');
  };
  const screen = await render(
    <AppErrorBoundary>
      <Broken />
    </AppErrorBoundary>,
  );
  await expect.element(screen.getByText('no member 7')).toBeVisible();
  await screen.getByRole('button', { name: 'Recargar aplicación' }).click();
  // The address must end in "#/": neither the member's page nor its query may survive, or the
  // reload could meet the same failure again.
  expect(opened).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/#\/$/));
  expect(logged).toHaveBeenCalledWith('[AppErrorBoundary] render crash:', expect.any(Error), expect.any(String));
});

test('what the main process says is shown, also with a kind that the window does not know', async () => {
  // Stands in for the main process: the bridge's `on` and `off` fill and empty this set, and
  // calling its members delivers a notice.
  const listeners = new Set<(event: unknown, notice: unknown) => void>();
  Object.assign(window, {
    rawChannelBridge: {
      on: (_: string, listener: never) => listeners.add(listener),
      off: (_: string, listener: never) => listeners.delete(listener),
    },
  });
  onTestFinished(() => {
    delete window.rawChannelBridge;
  });
  const screen = await render(
    <Toaster>
      <MainProcessToasts />
    </Toaster>,
  );
  // Waits until the component has subscribed, since a notice sent before that would reach nobody.
  await expect.poll(() => listeners.size).toBe(1);
  for (const type of ['error', 'success'])
    for (const tell of listeners) tell({}, { type, message: `a notice of type ${type}` });
  // `first()` is needed because the same text may be found in more than one element.
  await expect.element(screen.getByText('a notice of type error').first()).toBeVisible();
  await expect.element(screen.getByText('a notice of type success').first()).toBeVisible();
  await screen.unmount();
  // Unmounting has to take the listener away, or each later mount would add one more.
  expect(listeners.size).toBe(0);
});

test('a write that fails is never repeated, and its log holds nothing of what was sent or answered', async () => {
  // The error carries personal data in its message and in `detalle`, next to a code and a status
  // that may be logged.
  const pay = vi.fn().mockRejectedValue(
    Object.assign(new Error('Laura owes $500'), {
      code: 'REMOTE_API_ERROR',
      status: 503,
      detalle: { owner: 'Laura' },
    }),
  );
  // Built through the cache of the interface's own client, so its defaults and its logging apply
  // as they do to a mutation from a screen.
  const mutation = queryClient.getMutationCache().build(queryClient, { mutationKey: ['pay'], mutationFn: pay });
  await expect(mutation.execute({ card: '4111' })).rejects.toThrow('Laura owes');
  expect(pay).toHaveBeenCalledOnce();
  // Compares the whole log as text. A second entry or one more field, such as the message or the
  // card, would break the match.
  expect(JSON.stringify(logged.mock.calls)).toBe(
    '[["Mutation error:",{"action":["pay"],"name":"Error","code":"REMOTE_API_ERROR","status":503}]]',
  );
});

test('when the connection returns, only reads that failed run again', async () => {
  // Three outcomes: a rejection, an answer that reports failure although its promise resolves, and
  // a success. The first two count as failed reads.
  const reads = {
    thrown: vi.fn().mockRejectedValue(new Error('offline')),
    answered: vi.fn().mockResolvedValue({ success: false, data: [] }),
    fine: vi.fn().mockResolvedValue({ success: true, data: [] }),
  };
  // Mounting subscribes the client to the online manager; without it the change of connection
  // below would go unnoticed.
  queryClient.mount();
  onTestFinished(() => queryClient.unmount());
  for (const [name, queryFn] of Object.entries(reads))
    onTestFinished(new QueryObserver(queryClient, { queryKey: [name], queryFn, retry: false }).subscribe(() => {}));
  // Waits for quiet first, so that calls aren't counted while a read is still under way.
  const settled = (...calls: number[]) =>
    vi.waitFor(() => {
      expect(queryClient.isFetching()).toBe(0);
      expect(Object.values(reads).map((read) => read.mock.calls.length)).toEqual(calls);
    });

  await settled(1, 1, 1);
  // Going offline first is needed, as the manager tells its listeners only of a change.
  onlineManager.setOnline(false);
  onlineManager.setOnline(true);
  // From 1, 1, 1 the counts go to 2, 2, 1: the successful read isn't repeated.
  await settled(2, 2, 1);
});

test("the last user's notices go when somebody else signs in", async () => {
  const screen = await render(<Toaster />);
  const notice = (text: string) => screen.getByLabelText('Avisos').getByText(text);
  const userOf = (id: string) => ({ user: { id, email: '', name: '', lastName: null } });
  signInWith({}, userOf('laura'));
  // With an endless duration no timer can remove the notice, so its disappearance must come from
  // the change of user.
  toast.warning('Devuelve $150 al cliente', { duration: Infinity });
  // The same user signing out and in again keeps the notice; it goes when the id changes from
  // laura to mario.
  signInWith({}, { isAuthenticated: false, user: null });
  signInWith({}, userOf('laura'));
  await expect.element(notice('Devuelve $150 al cliente')).toBeVisible();
  signInWith({}, userOf('mario'));
  await expect.element(notice('Devuelve $150 al cliente')).not.toBeInTheDocument();
});
