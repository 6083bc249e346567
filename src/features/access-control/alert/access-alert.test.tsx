/*
 * Runs the access alert in a real browser: door events and store changes go in at one end, and the
 * assertions read the text, focus, geometry and stored rows at the other. A bridge double delivers
 * the events, a small frame mounts the listener, the keeper of staff passes and the modal
 * together, and a replica supplies shifts, sales and cash sessions. The order inside a test
 * matters, because an event may replace the card on show, wait in the queue of unanswered passes
 * or end up as a toast, depending on what is open and focused when it arrives. Several groups
 * freeze the clock, since the age of a pass decides whether it counts as an entry or an exit.
 */
import { type ReactNode, useState } from 'react';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { todayInZone } from '@/common/days/calendar-days';
import { MINUTE_MS } from '@/common/days/time-zones';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { untilRead } from '@/common/testing/screen-actions';
import type { TestRow } from '@/common/testing/test-rows';
import { toast } from '@/common/ui/feedback/toast';
import { UNREAD_MS } from '@/common/ui/held-enter';
import { Dialog, DialogContent, DialogFooter, DialogTitle, DialogTrigger } from '@/common/ui/overlays/dialog';
import { SelfOpeningDialog } from '@/common/ui/overlays/self-opening-dialog';
import { errorResult, okResult } from '@main/bridge/envelope';
import type { PendingLoan, PendingPayment, TodayAttendance } from '@main/bridge/types/door.types';
import { accessEventStore } from '../events/access-event-store';
import { useStaffPasses } from '../events/staff-passes';
import { useAccessEventListener } from '../events/use-access-event-listener';
import { AccessAlertModal } from '../public/access-alert-modal';
import { StaffPassKeeper } from '../public/door-mounts';
import { useTerminalStatusStore } from '../status/terminal-status-store';
import { presenceOf } from '../status/testing/presences';
import { doorEvent, installDoorBridge, REFUSED } from '../testing/door-bridge';
import type { AlertSlots } from './alert-slots';

/**
 * These slots reduce the alert's plug-in panels to plain buttons, so that a test triggers each
 * callback directly and depends on nothing inside the feature panels.
 */
const SLOTS: AlertSlots = {
  // Both times are printed as raw ISO strings joined by a dash. A test can thus tell which pass
  // was taken as the start and which as the end by looking for `first–second`; where one pass
  // serves as both, the same string stands on either side.
  AttendancePanel: ({ accessTime, exitTime, onFlowBusyChange, onActionComplete, onSkip }) => (
    <>
      <time>{accessTime}</time>–<time>{exitTime}</time>
      <button onClick={onSkip}>Omitir</button>
      <button onClick={() => onFlowBusyChange(true)}>Empezar</button>
      <button onClick={onActionComplete}>Terminar</button>
    </>
  ),
  LoanReturnDialog: ({ loan, open, onOpenChange, onReturned }) => (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <button onClick={() => onReturned(loan.loanId)}>Devolver</button>
      </DialogContent>
    </Dialog>
  ),
};

/**
 * The listener, the keeper and the modal share module-level stores and not props, so they need
 * only be mounted together. The children come before the modal and play the page that lies under
 * it.
 */
function Frame({ slots, children }: { slots: AlertSlots; children: ReactNode }) {
  useAccessEventListener();
  return (
    <>
      <StaffPassKeeper />
      {children}
      <AccessAlertModal slots={slots} />
    </>
  );
}

/**
 * Gives back the bridge double along with whatever the screen helper returns, such as `replica`
 * and `history`. The remaining options go on to that helper unchanged, so a test sets rows and
 * grants here.
 */
async function open({
  slots = SLOTS,
  under,
  ...options
}: ScreenOptions & { slots?: AlertSlots; under?: ReactNode } = {}) {
  // The bridge has to be in place before the first render, because the frame's hooks and the
  // keeper start with that render.
  const door = installDoorBridge();
  return { door, ...(await renderScreen(<Frame slots={slots}>{under}</Frame>, options)) };
}

/**
 * The name matches the card as well as its details view, so one locator follows the alert through
 * both. It is looked up anew at each use and therefore also finds an alert that was closed and
 * opened again.
 */
const alert = page.getByRole('dialog', { name: /Alerta de Acceso|Detalles de Alertas/ });
/**
 * The exact match is needed: "Ver Detalles" is the beginning of "Ver Detalles de Alertas", and
 * "Registrar pago" differs from "Registrar Pago" by a single capital.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * A text may occur in more than one element, for instance in a toast and in the card, and a
 * locator with several matches would fail the assertion. The first one is enough here.
 */
const shows = (text: string) => expect.element(page.getByText(text).first()).toBeVisible();
/**
 * Retries until the element has left the document, so it can follow an action directly. Where
 * nothing has appeared yet it passes at once, which is why callers first wait for something that
 * shows up.
 */
const isGone = (element: typeof alert) => expect.element(element).not.toBeInTheDocument();
/**
 * The alert disregards being dismissed until it has been up long enough to be read, so the keys
 * are sent after that wait. An alert that stands beside a field does not have the focus; for it
 * the callers put {F6} before {Escape}.
 */
const dismiss = async (keys = '{Escape}') => {
  await untilRead();
  await userEvent.keyboard(keys);
};
/**
 * A `todayAttendance` of null means no shift has begun today, so a pass with this data asks for an
 * entry.
 */
const STAFF = { employeeInfo: { employeeId: 'e1', employeeName: 'Eva', position: 'COACH', todayAttendance: null } };

describe('door events', () => {
  it('shows a clean entry as a toast, and warns of a door that stayed closed', async () => {
    const { door } = await open();
    // The expiry date is taken in the zone of Mexico City. With the date of the machine that runs
    // the test, "Vence hoy" could be a day off around midnight.
    door.arrive(doorEvent('Ana', {}, { membershipExpiresAt: todayInZone('America/Mexico_City') }));
    door.push('access-control:door-command-result', { deviceId: 'a', success: true, doorMs: 40 });
    door.push('access-control:door-command-result', {
      deviceId: 'b',
      success: false,
      errorCode: 'DEVICE_OFFLINE',
      doorMs: 40,
    });
    await shows('Vence hoy');
    await shows('El terminal no contestó a tiempo.');
    // One command succeeded and one failed, so exactly one warning may exist. `all()` does not
    // wait, and this count relies on the two awaited texts above it.
    expect(page.getByText('La puerta no respondió').all()).toHaveLength(1);
    await isGone(alert);
  });

  it('keeps only the latest toasts of a rush', async () => {
    const { door } = await open();
    for (let index = 1; index <= 30; index++) door.arrive(doorEvent(`Socio ${index}`));
    await shows('Socio 30');
    // Reads the container at one moment, after the last name has appeared. The order of the toasts
    // is not part of the check, hence the sorting; the names that remain all have two digits, so
    // sorting them as text is sufficient.
    const names = document.querySelector('[data-toasts]')!.textContent.match(/Socio \d+/g);
    expect(names?.toSorted()).toEqual(['Socio 27', 'Socio 28', 'Socio 29', 'Socio 30']);
  });

  it('tells who else passed while the alert was open, and forgets them when it closes', async () => {
    const { door } = await open();
    // Ana passes twice and Beto ends up on the card. Ana is then named once, in the singular, so
    // the people are told apart and the passes are not counted.
    for (const name of ['Ana', 'Ana', 'Beto']) door.arrive(doorEvent(name, REFUSED));
    await shows('Otro socio pasó mientras tanto: Ana');
    // These twelve leave "Socio 11" on the card. Ana, Beto and "Socio 0" to "Socio 10" make 13
    // people who were replaced, yet the notice says 10: the list of those who passed has an upper
    // limit.
    for (let index = 0; index < 12; index++) door.arrive(doorEvent(`Socio ${index}`, REFUSED));
    await shows('Otros 10 socios pasaron mientras tanto');
    await button('Cerrar').click();
    door.arrive(doorEvent('Carla', REFUSED));
    await expect.element(alert).toHaveTextContent('Carla');
    // Carla opens a new alert after the closing, so a remembered name would show up again here as
    // somebody who passed meanwhile.
    await expect.element(alert).not.toHaveTextContent('mientras tanto');
  });

  it('speaks of alerts only where there are some', async () => {
    const { door } = await open();
    door.arrive(doorEvent('Ana', REFUSED));
    await expect.element(alert).toHaveTextContent('Acceso denegado');
    // With an alert already open, a clean entry takes over the card; with none open, as in the
    // first test, it becomes a toast. The exact text matters because "Acceso permitido" is also
    // the start of "Acceso permitido con alertas".
    door.arrive(doorEvent('Beto'));
    await expect.element(alert.getByText('Acceso permitido', { exact: true })).toBeVisible();
    door.arrive(doorEvent('Carla', {}, { estadoMembresia: 'expired' }));
    await expect.element(alert).toHaveTextContent('Acceso permitido con alertas');
  });

  it('takes no click that was meant for what lay there before it opened, or before the next event replaced the last', async () => {
    const { door } = await open({ rows: { employees: [{ id: 'e1' }] } });
    // With these two functions faked, the time in which the card counts as unread passes when the
    // test advances it, however slow the browser is.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    // The point (5, 5) lies in the corner of the window, outside the card. `force` skips the check
    // that the body itself would receive the click, which fails while a modal layer covers it.
    const clickBeside = () => userEvent.click(document.body, { position: { x: 5, y: 5 }, force: true });
    // The second round starts with an alert that has already been read. Eva's event replaces
    // Ana's, and the card must begin a new unread period, or a click aimed at Ana's would answer
    // Eva's.
    for (const name of ['Ana', 'Eva']) {
      door.arrive(doorEvent(name, STAFF));
      await expect.element(alert).toHaveTextContent(name);
      await clickBeside();
      // A click through the DOM comes at once, without the waiting that a simulated mouse click
      // does before it acts. It therefore falls within the unread period.
      (button('Omitir').element() as HTMLElement).click();
      expect(accessEventStore.getState().isAlertModalOpen).toBe(true);
      await vi.advanceTimersByTimeAsync(UNREAD_MS);
      await untilRead();
    }
    // The same click closes the alert once the period is over, which shows that the earlier ones
    // were held back by the timing and not by their position.
    await clickBeside();
    await isGone(alert);
  });

  it("keeps a staff member's alert while their attendance is being registered", async () => {
    const { door } = await open();
    door.arrive(doorEvent('Eva', STAFF));
    // The panel reports that it is busy, and from here on the card belongs to Eva until the panel
    // completes. Later events may not replace it and Escape is answered with a message.
    await button('Empezar').click();
    door.arrive(doorEvent('Beto', REFUSED));
    door.arrive(doorEvent('Carla'));
    await dismiss();
    await shows('Termina el registro de asistencia');
    await shows('Carla');
    // Comes after Carla's name has appeared. Both events have then been handled, so the absence of
    // Beto is not merely a matter of being early.
    await isGone(page.getByText('Beto'));
    await expect.element(alert).toHaveTextContent('Eva');
    await button('Terminar').click();
    await isGone(alert);
  });

  it('covers what has opened by itself since, as the fingerprint dialog after a sale', async () => {
    // The dialog opens from state and has no trigger of its own, like one that the program opens
    // after a sale. It is therefore on screen when the next event arrives, though it was not when
    // the alert first appeared.
    function Till() {
      const [isOpen, setOpen] = useState(false);
      return (
        <>
          <input aria-label="Efectivo" />
          <button onClick={() => setOpen(true)}>Continuar</button>
          <SelfOpeningDialog open={isOpen} onOpenChange={setOpen}>
            <DialogTitle>Captura de Huella</DialogTitle>
          </SelfOpeningDialog>
        </>
      );
    }
    const { door } = await open({ under: <Till /> });
    await page.getByLabelText('Efectivo').fill('350');
    door.arrive(doorEvent('Ana', REFUSED));
    // Typing in the amount field put the focus there, so the alert starts out beside the page and
    // not as a modal. Without this the switch below would prove nothing.
    await expect.element(alert).toHaveAttribute('data-beside');
    await button('Continuar').click();
    await shows('Captura de Huella');
    door.arrive(doorEvent('Beto', REFUSED));
    await expect.element(alert).not.toHaveAttribute('data-beside');
    // Asks the browser what lies at the centre of the window. Both dialogs are in the document, so
    // looking them up by role would not show which one is in front.
    const inFront = () => document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.closest('[role=dialog]');
    await expect.poll(inFront).toBe(alert.element());
    await expect.poll(() => alert.element().contains(document.activeElement)).toBe(true);
  });

  it('stands beside a field that is being typed in, takes none of its keys, and is modal once the user goes into it', async () => {
    function Editing() {
      const [isOpen, setOpen] = useState(true);
      return (
        <>
          <button onClick={() => setOpen(true)}>Registrar</button>
          <Dialog open={isOpen} onOpenChange={setOpen}>
            <DialogContent>
              <DialogTitle>Nuevo socio</DialogTitle>
              <input aria-label="Nombre" />
              <input aria-label="Apellido" />
            </DialogContent>
          </Dialog>
        </>
      );
    }
    const { door } = await open({ under: <Editing /> });
    const [name, surname] = [page.getByLabelText('Nombre'), page.getByLabelText('Apellido')];
    await name.fill('Xim');
    door.arrive(doorEvent('Ana', REFUSED));
    await expect.element(alert).toHaveTextContent('Ana');
    // "ena" completes the name to "Ximena", Tab goes to the surname, and the Enter and the space
    // would press a button if the alert had taken the focus. Instead the space ends up in the
    // field, which leaves "Paz " with its blank.
    await userEvent.keyboard('ena{Tab}Paz{Enter} ');
    await expect.element(name).toHaveValue('Ximena');
    await expect.element(surname).toHaveValue('Paz ');
    // A second event renews the card in the middle of the surname. The keys that follow must still
    // go to the field, so replacing an alert may not move the focus either.
    door.arrive(doorEvent('Beto', REFUSED));
    await userEvent.keyboard('Ruiz');
    await expect.element(surname).toHaveValue('Paz Ruiz');

    // A notice listens for the same key.
    toast.success('Guardado');
    await shows('Guardado');
    // F6 is the way in by keyboard. The focus lands on the dialog itself and not on one of its
    // buttons, so the Enter and the space sent next press nothing and the Escape closes it.
    await userEvent.keyboard('{F6}');
    await expect.element(alert).toHaveFocus();
    await dismiss('{Enter} {Escape}');
    await isGone(alert);
    // The alert remembers the field that it was entered from. Typing can go on without a click.
    await expect.element(surname).toHaveFocus();

    // The mouse presses its buttons at once, and Escape in the field closes only the field's own dialog.
    door.arrive(doorEvent('Ana', REFUSED));
    await button('Ver Detalles').click();
    // For a member, "Cerrar" in the details ends the whole alert. A staff card that is still
    // unanswered returns at this point, which a later group checks.
    await button('Cerrar').click();
    await isGone(alert);
    await expect.element(surname).toHaveFocus();
    door.arrive(doorEvent('Ana', REFUSED));
    await expect.element(alert).toBeVisible();
    // Sent without the `dismiss` helper, because the focus is in the field and not in the alert.
    // The key belongs to the field's dialog, and the alert must outlive it.
    await userEvent.keyboard('{Escape}');
    await isGone(surname);
    await expect.element(alert).toBeVisible();
  });

  it('covers neither the field that is typed in, nor the amounts and buttons of its dialog, nor a button that the keys reach', async () => {
    await page.viewport(1366, 700);
    // Hides the outer `button` locator for this test, since here the name creates an element at a
    // fixed place. That is why buttons are looked up through `page.getByRole` below.
    const button = (name: string, place: string) => <button className={`fixed ${place}`}>{name}</button>;
    const { door } = await open({
      under: (
        <>
          {button('Nuevo', 'top-5 right-5')}
          <input aria-label="Buscar" className="fixed top-24 left-60" />
          {button('Exportar', 'top-40 right-5')}
          <Dialog>
            <DialogTrigger className="fixed bottom-5 left-60">Cobrar</DialogTrigger>
            <DialogContent>
              <DialogTitle>Cobrar</DialogTitle>
              <input aria-label="Efectivo" />
            </DialogContent>
          </Dialog>
        </>
      ),
    });
    // Two rectangles are apart when one ends before the other begins on at least one axis.
    // Touching counts as free: an alert whose right edge is at 300 does not cover a field whose
    // left edge is at 300.
    const isFree = (element: Element) => {
      const [a, b] = [alert.element(), element].map((one) => one.getBoundingClientRect());
      return a!.right <= b!.left || b!.right <= a!.left || a!.bottom <= b!.top || b!.bottom <= a!.top;
    };
    const arrive = async () => {
      door.arrive(doorEvent('Ana', REFUSED));
      await expect.element(alert).toBeVisible();
    };
    const search = page.getByLabelText('Buscar');
    await search.fill('agua');
    await arrive();
    await expect.poll(() => isFree(search.element())).toBe(true);
    expect(isFree(page.getByRole('button', { name: 'Nuevo' }).element())).toBe(true);
    // The three controls are placed by CSS, but Tab follows the document order, so it goes from
    // the search field to "Exportar". The alert has to move out of the way of a control that gets
    // the focus while it is already open.
    await userEvent.keyboard('{Tab}');
    const next = page.getByRole('button', { name: 'Exportar' });
    await expect.element(next).toHaveFocus();
    await expect.poll(() => isFree(next.element())).toBe(true);
    await dismiss('{F6}{Escape}');

    await page.getByRole('button', { name: 'Cobrar' }).click();
    await page.getByLabelText('Efectivo').fill('20');
    await arrive();
    // Measures against the whole dialog and not just its field, so the amounts and buttons around
    // the field stay visible as well.
    await expect.poll(() => isFree(page.getByRole('dialog', { name: 'Cobrar' }).element())).toBe(true);
  });

  // At 1024 pixels the alert cannot stand beside the dialog and has to overlap part of it. Which
  // end of the field must remain visible depends on where the text is aligned.
  it.each(['left', 'right'] as const)(
    'leaves the text at the %s of a field and the buttons of its dialog free where the window is too narrow to stand beside it',
    async (textAlign) => {
      await page.viewport(1024, 700);
      const { door } = await open({
        under: (
          <Dialog defaultOpen>
            <DialogContent size="narrow">
              <DialogTitle>Egreso</DialogTitle>
              <input aria-label="Dato" className="w-full" style={{ textAlign }} />
              <DialogFooter>
                <button>Guardar</button>
              </DialogFooter>
            </DialogContent>
          </Dialog>
        ),
      });
      const field = page.getByLabelText('Dato');
      await field.fill('1');
      door.arrive(doorEvent('Ana', REFUSED));
      await expect.element(alert).toBeVisible();
      // Takes the edge at which the typed text begins: the left side of the field for left-aligned
      // text, the right side otherwise.
      const text = field.element().getBoundingClientRect()[textAlign];
      // Compares horizontal positions with a margin of 50 pixels on either side of that edge. With
      // the edge at 300, an alert from 350 to 800 is clear of the text, while one from 340 to 800
      // covers it. The height is left out, which makes the check stricter.
      const coversText = () => {
        const { left, right } = alert.element().getBoundingClientRect();
        return left < text + 50 && text - 50 < right;
      };
      await expect.poll(coversText).toBe(false);
      // A real click followed by the focus shows that the button can be reached with the mouse,
      // which its mere presence in the document would not.
      await button('Guardar').click();
      await expect.element(button('Guardar')).toHaveFocus();
    },
  );

  it('stays beside the page when a dialog closes that nobody had opened', async () => {
    function Renewal() {
      const [isOpen, setIsOpen] = useState(false);
      const openByItself = ({ currentTarget }: { currentTarget: HTMLElement }) => {
        // Dropping the focus first leaves the dialog without an element to hand the focus back to
        // when it closes. This is the state in which a dialog opens that nobody asked for.
        currentTarget.blur();
        setIsOpen(true);
      };
      return (
        <>
          <button onClick={openByItself}>Caducar</button>
          <Dialog open={isOpen} onOpenChange={setIsOpen}>
            <DialogContent>
              <DialogTitle>Vuelve a entrar</DialogTitle>
            </DialogContent>
          </Dialog>
        </>
      );
    }
    const under = (
      <>
        <input aria-label="Buscar" />
        <Renewal />
      </>
    );
    const { door } = await open({ under });
    await page.getByLabelText('Buscar').fill('agua');
    door.arrive(doorEvent('Ana', REFUSED));
    await expect.element(alert).toBeVisible();
    await button('Caducar').click();
    const renewal = page.getByRole('dialog', { name: 'Vuelve a entrar' });
    await expect.element(renewal).toBeVisible();
    // The Escape closes the dialog in front. The alert has to remain, and it must not turn modal
    // just because the focus has no field to return to.
    await userEvent.keyboard('{Escape}');
    await isGone(renewal);
    await expect.element(alert).toHaveAttribute('data-beside');
  });

  it('takes the keys from a question that it covers, and gives them back', async () => {
    // The input lies inside the `Dialog` root but outside its content, so it is part of the page
    // and can be typed in while the question is closed.
    const under = (
      <Dialog>
        <DialogTrigger>Salir</DialogTrigger>
        <input aria-label="Nombre" />
        <DialogContent>
          <DialogTitle>¿Descartar?</DialogTitle>
          <button>Descartar</button>
        </DialogContent>
      </Dialog>
    );
    const { door } = await open({ under });
    const opener = button('Salir').element() as HTMLElement;
    const title = page.getByRole('heading', { name: '¿Descartar?' });
    const ask = () => {
      // A click through the DOM does not move the focus, unlike one with the mouse. The opener is
      // focused first so that the dialog has something to return to.
      opener.focus();
      opener.click();
    };
    // Typing first makes the alert stand beside the page. The question is then opened while that
    // alert is still up, and the next event has to turn the alert into one that covers it.
    const waitBeside = async () => {
      await page.getByLabelText('Nombre').fill('Ximena');
      door.arrive(doorEvent('Ana', REFUSED));
      await expect.element(alert).toBeVisible();
    };
    const coverAndClose = async () => {
      door.arrive(doorEvent('Beto', REFUSED));
      await expect.element(alert).toHaveFocus();
      await dismiss();
      await isGone(alert);
      // The focus goes to the title of the question and not to the page, so that the next Escape
      // closes the question. If the focus were lost between the two, that key would have no effect
      // on it.
      await expect.element(title).toHaveFocus();
      await userEvent.keyboard('{Escape}');
      await isGone(title);
    };
    await waitBeside();
    ask();
    await expect.element(title).toHaveFocus();
    await coverAndClose();

    // A question gets the focus a moment after it opens. Here the event comes before that.
    await waitBeside();
    ask();
    await coverAndClose();
    // This round starts without an alert beside the page, since the one before has been closed.
    // The event therefore opens a new alert over the question and does not convert an existing
    // one.
    ask();
    await coverAndClose();
  });

  it('gives the focus back to what had it, not to the field that was left for an earlier alert', async () => {
    const under = (
      <>
        <input aria-label="Buscar" />
        <button>Cobrar</button>
      </>
    );
    const { door } = await open({ under });
    // F6 enters an alert that stands beside the field, after which Escape reaches it. What is
    // compared afterwards is where the focus ends up.
    const closeNext = async () => {
      door.arrive(doorEvent('Ana', REFUSED));
      await expect.element(alert).toBeVisible();
      await dismiss('{F6}{Escape}');
      await isGone(alert);
    };
    await page.getByLabelText('Buscar').fill('agua');
    await closeNext();
    // The first alert remembered the search field. With the focus now on another element, the
    // second one must remember that instead, or the user would be thrown back to the search.
    (button('Cobrar').element() as HTMLElement).focus();
    await closeNext();
    await expect.element(button('Cobrar')).toHaveFocus();
  });
});

describe('staff whose card nobody answered', () => {
  // Soon after midnight, whoever passed 90 minutes ago passed yesterday.
  beforeEach(() => {
    // Just `Date` is replaced, so the retrying assertions and the component's timers keep running.
    // The clock stands still, which lets a repeated `ago(20)` give the same string each time. The
    // function that is returned runs as the clean-up after each test.
    vi.useFakeTimers({ now: new Date('2026-03-10T18:00:00Z'), toFake: ['Date'] });
    return () => void vi.useRealTimers();
  });

  const ago = (minutes: number) => new Date(Date.now() - minutes * MINUTE_MS).toISOString();
  // The id doubles as the name, so that a card can be recognised by its text. Leaving out the
  // attendance makes the pass an entry; an open shift makes it an exit.
  const pass = (id: string, minutes: number, todayAttendance: TodayAttendance | null = null) =>
    doorEvent(id, {
      accessTime: ago(minutes),
      employeeInfo: { employeeId: id, employeeName: id, position: 'COACH', todayAttendance },
    });
  const rows = { employees: [{ id: 'Eva' }, { id: 'Omar' }] };
  // Waits for the queue of unanswered passes first and then for the card. An alert that is briefly
  // gone between two cards would otherwise be mistaken for the end of the queue.
  const staysClosed = async (stillWaiting = 0) => {
    await expect.poll(() => useStaffPasses.getState().waiting).toHaveLength(stillWaiting);
    await isGone(alert);
  };

  it('comes back when the alert closes, the first one first, until each is answered', async () => {
    const { door } = await open({ rows });
    door.arrive(pass('Eva', 90));
    door.arrive(pass('Omar', 1));
    // A refused member takes over the card, so both staff passes go unanswered and are counted in
    // the notice as people who passed meanwhile.
    door.arrive(doorEvent('Beto', REFUSED));
    await shows('Otros 2 socios pasaron mientras tanto');
    await button('Cerrar').click();
    await expect.element(alert).toHaveTextContent(/Eva.*Pasó a las \d\d:\d\d: se registrará con esa hora/);
    await expect.element(alert).not.toHaveTextContent('Si a esa hora no se fue');
    // Skipping counts as an answer and removes Eva from the queue, after which Omar follows. His
    // pass is one minute old, so the card does not mention the time that would be registered; for
    // Eva's, 90 minutes old, it does.
    await button('Omitir').click();
    await expect.element(alert).toHaveTextContent('Omar');
    await expect.element(alert).not.toHaveTextContent('se registrará con esa hora');
    await button('Omitir').click();
    await staysClosed();
  });

  const clickBeside = () => userEvent.click(document.body, { position: { x: 5, y: 5 }, force: true });
  // The last column is the way of dismissing. Inside the test it takes the name `dismiss` and
  // hides the outer helper, so nothing waits for the card to be read before the key or click is
  // sent.
  it.each([
    ['entry', 'Escape', 'entrada', () => userEvent.keyboard('{Escape}')],
    ['exit', 'a click beside the card', 'salida', clickBeside],
  ])('whose %s was dismissed by %s can still be registered with its own time', async (kind, _, what, dismiss) => {
    const shift = { id: 's1', employee_id: 'Eva', work_date: '2026-03-10', clock_in: ago(300) };
    const isExit = kind === 'exit';
    const { door } = await open({ rows: { ...rows, employeeAttendance: isExit ? [shift] : [] } });
    const inside = { hasCheckedIn: true, hasCheckedOut: false, checkInTime: ago(300), attendanceId: 's1' };
    // The pass is 20 minutes old in both cases. What differs is the open shift that began 300
    // minutes ago: with it the same pass is an exit.
    const event = pass('Eva', 20, isExit ? { ...inside, workDate: '' } : null);
    door.arrive(event);
    await expect.element(alert).toHaveTextContent(event.accessTime);
    // A click counts only once the card can have been read.
    const isOpenAfterDismissal = async () => {
      await dismiss();
      return accessEventStore.getState().isAlertModalOpen;
    };
    // Each poll dismisses once more and then looks at the store, until an attempt falls after the
    // unread period.
    await expect.poll(isOpenAfterDismissal).toBe(false);
    // Dismissing is no answer. The card is gone, but the pass stays in the queue and a notice
    // offers to register it.
    await staysClosed(1);
    const notice = page.getByText(`No se registró la ${what} de Eva`);
    await expect.element(notice).toBeVisible();
    await button('Registrar').click();
    await expect.element(alert).toHaveTextContent(event.accessTime);
    await isGone(notice);
    // This is an answer.
    await button('Omitir').click();
    await staysClosed();
    expect(notice.query()).toBeNull();
  });

  it('loses no hours when a card was dismissed: it returns after a while, and a later pass registers the first one', async () => {
    // Set up before the render so that it records the timers the components start. The calls still
    // go through to the real function.
    const timers = vi.spyOn(window, 'setTimeout');
    const { door } = await open({ rows });
    const [first, second] = [pass('Eva', 300), pass('Eva', 0)];
    door.arrive(first);
    await expect.element(alert).toHaveTextContent(first.accessTime);
    await dismiss();
    await staysClosed(1);
    // Runs the callbacks that were scheduled for 600,000 ms, which is ten minutes, instead of
    // waiting for them. The frozen clock does not move, so the pass keeps its age.
    for (const [callback, delay] of timers.mock.calls) if (delay === 600_000) (callback as () => void)();
    await expect.element(alert).toHaveTextContent(first.accessTime);
    await dismiss();
    await staysClosed(1);

    door.arrive(second);
    // Five hours lie between the two passes. The dismissed one is still the entry and the new one
    // becomes the possible exit; if it had been forgotten, the new time would stand on both sides.
    await expect.element(alert).toHaveTextContent(`${first.accessTime}–${second.accessTime}`);
  });

  it('closes before its answer when another desk was faster', async () => {
    const { door, replica } = await open({ rows });
    door.arrive(pass('Eva', 1));
    await expect.element(alert).toBeVisible();
    // The shift arrives by replication with a start one minute before the pass. It covers that
    // pass, so the card closes without a click and nothing is left in the queue.
    await replica.sync({
      employeeAttendance: [{ id: 's1', employee_id: 'Eva', work_date: '2026-03-10', clock_in: ago(2) }],
    });
    await staysClosed();
  });

  // Both ways of closing lead back from the details to the card, because the attendance question
  // is still open there. Here `dismiss` is the outer helper and sends its default key.
  it.each([
    ['"Cerrar"', () => button('Cerrar').click()],
    ['Escape', dismiss],
  ])('comes back when %s closes the details, where the card is out of sight', async (_, close) => {
    const { door } = await open({ rows });
    const loan = { loanId: 'l1', itemName: 'Toalla azul', itemType: 'TOWEL', conditionWhenLoaned: 'GOOD' };
    const pendingLoans = [{ ...loan, loanedAt: '2026-02-05', expectedReturnDate: '2026-02-06' }];
    const eva = pass('Eva', 0);
    door.arrive({ ...eva, alerts: { ...eva.alerts, estadoMembresia: 'inactive', pendingLoans } });
    await button('Ver Detalles de Alertas').click();
    await expect.element(alert).toHaveTextContent('Toalla azul');
    await close();
    await isGone(page.getByText('Toalla azul'));
    await expect.element(alert).toHaveTextContent(eva.accessTime);
    // It is kept without what she owes, and must not say that she owes nothing.
    await button('Ver Detalles de Alertas').click();
    await expect.element(alert).toHaveTextContent('Esta tarjeta volvió sin sus pagos ni préstamos pendientes');
    await button('Volver').click();
    await button('Omitir').click();
    await staysClosed();
  });

  it('waits for somebody who is signed in and may register it, and keeps the time of the first pass', async () => {
    // `open` is not used because one bridge has to outlast three screens. Each render stands for
    // another person at the same desk, and the queue lives on in its store.
    const door = installDoorBridge();
    // The keeper is mounted without the listener and the modal. A pass must be kept even while
    // nothing on screen could show it.
    const nobody = await renderScreen(<StaffPassKeeper />);
    const [first, second] = [pass('Eva', 200), pass('Eva', 100)];
    door.arrive(first);
    await nobody.unmount();

    const helper = await renderScreen(<Frame slots={SLOTS}>{null}</Frame>, { rows, grants: {} });
    door.arrive(second);
    await expect.element(alert).toHaveTextContent(first.accessTime);
    await button('Omitir').click();
    // Without the right to register attendance, skipping closes the card and answers nothing: both
    // passes are still in the queue for the next person.
    await staysClosed(2);
    await helper.unmount();

    await renderScreen(<Frame slots={SLOTS}>{null}</Frame>, { rows });
    await expect.element(alert).toHaveTextContent(first.accessTime);
    await button('Omitir').click();
    // Skipping the first pass leaves the second one standing on its own, so it comes up next with
    // its own time.
    await expect.element(alert).toHaveTextContent(second.accessTime);
    await button('Omitir').click();
    await staysClosed();
  });

  it.each([
    ['', 240, 120],
    [' of a long day', 900, 60],
  ])(
    'is an exit%s once the first pass is registered, and tells what to do if the person stayed',
    async (_, ...ages) => {
      // 04:00 UTC is 22:00 of the day before in Mexico City. From there, 900 minutes back is 07:00
      // on the same local day; from the noon that the group starts with, it would have been the
      // previous evening.
      vi.setSystemTime('2026-03-11T04:00:00Z');
      const { door, replica } = await open({ rows });
      const [first, second] = ages.map((minutes) => pass('Eva', minutes));
      for (const event of [first!, second!]) door.arrive(event);
      await expect.element(alert).toHaveTextContent(first!.accessTime);
      // The entry has to be in the replica before the panel reports completion. The second pass is
      // then compared with an open shift and becomes its exit.
      await replica.sync({ employeeAttendance: [{ id: 's1', employee_id: 'Eva', clock_in: first!.accessTime }] });
      await button('Terminar').click();
      await expect.element(alert).toHaveTextContent(second!.accessTime);
      await expect.element(alert).toHaveTextContent('Si a esa hora no se fue, presiona «Omitir registro».');
      await button('Omitir').click();
      await staysClosed();
    },
  );

  it('stays away once the shift is registered, also at another desk and while the card shows', async () => {
    const shift = (employee_id: string, clock_in: string, clock_out: string | null = null) => ({
      id: employee_id,
      employee_id,
      work_date: todayInZone('America/Mexico_City'),
      clock_in,
      clock_out,
    });
    const { door, replica } = await open({ rows: { ...rows, employeeAttendance: [shift('Omar', ago(300))] } });
    const inside = { hasCheckedIn: true, hasCheckedOut: false, checkInTime: ago(300), attendanceId: 'Omar' };
    // Eva has no shift, so hers is an entry, while Omar's is the exit of a shift that is 300
    // minutes old. Both become unanswered when Beto takes over the card.
    door.arrive(pass('Eva', 20));
    door.arrive(pass('Omar', 10, { ...inside, workDate: '' }));
    door.arrive(doorEvent('Beto', REFUSED));
    await button('Cerrar').click();
    await expect.element(alert).toHaveTextContent('Eva');
    // The registered start lies two minutes after the pass, and it still settles it. The times
    // need not be equal, since another desk registers its own.
    await replica.sync({ employeeAttendance: [shift('Eva', ago(18))] });
    await expect.element(alert).toHaveTextContent('Omar');
    // The same id updates Omar's row with an end nine minutes ago, shortly after his pass. That
    // empties the queue while his card is on show.
    await replica.sync({ employeeAttendance: [shift('Omar', ago(300), ago(9))] });
    await staysClosed();
  });

  it('registers the exit of a long shift, not the entry of the next morning, when it comes back', async () => {
    // From 08:00 to 20:30, and 08:00 again.
    const [checkInTime, exit, entry] = [ago(1680), 930, 240];
    const shift = { id: 's1', employee_id: 'Eva', work_date: checkInTime.slice(0, 10), clock_in: checkInTime };
    const inside = { hasCheckedIn: true, hasCheckedOut: false, checkInTime, attendanceId: 's1', workDate: '' };
    const { door } = await open({ rows: { ...rows, employeeAttendance: [shift] } });
    // The two passes carry the same open shift, as the exit was not registered. The data of the
    // second event alone would thus make it look like an exit too.
    for (const minutes of [exit, entry]) door.arrive(pass('Eva', minutes, inside));
    const registers = (minutes: number) => expect.element(alert).toHaveTextContent(`${ago(minutes)}–${ago(minutes)}`);
    // On arrival the newest pass is on the card. After it has been covered and closed, the queue
    // begins with the older one, and that is the exit.
    await registers(entry);
    door.arrive(doorEvent('Beto', REFUSED));
    await button('Cerrar').click();
    await registers(exit);
  });
});

describe('of several passes during a shift that nobody answered', () => {
  beforeEach(() => {
    vi.useFakeTimers({ now: new Date('2026-03-10T18:00:00Z'), toFake: ['Date'] });
    return () => void vi.useRealTimers();
  });

  // Starts with one open shift and sends the passes in the order given. Each event reports that
  // same shift, as none of the earlier passes has been registered.
  async function passAt(checkInTime: string, ...times: string[]) {
    const shift = { id: 'shift', employee_id: 'Eva', work_date: '2026-03-10', clock_in: checkInTime };
    const { door, replica } = await open({ rows: { employees: [{ id: 'Eva' }], employeeAttendance: [shift] } });
    const today = { hasCheckedIn: true, hasCheckedOut: false, checkInTime, attendanceId: 'shift', workDate: '' };
    const employeeInfo = { ...STAFF.employeeInfo, employeeId: 'Eva', todayAttendance: today };
    for (const accessTime of times) door.arrive(doorEvent('Eva', { accessTime, employeeInfo }));
    return { door, replica };
  }

  // The passes come 5.5 and 7.5 hours after the start in the first case, 12.5 and 14.5 hours in
  // the second. In both, the later one has to be offered as the end.
  it.each([
    ['the last one returns as the exit', '2026-03-10T10:00:00Z'],
    ['the last one returns as the exit of a long shift', '2026-03-10T03:00:00Z'],
  ])('%s', async (_, checkInTime) => {
    const last = '2026-03-10T17:30:00.000Z';
    const { door, replica } = await passAt(checkInTime, '2026-03-10T15:30:00.000Z', last);
    door.arrive(doorEvent('Beto', REFUSED));
    await button('Cerrar').click();
    await expect.element(alert).toHaveTextContent(`–${last}`);
    await button('Terminar').click();
    // Registering the last pass also settles the earlier one, which lies within the shift that is
    // now closed. Otherwise it would return as a question about somebody who was simply passing.
    await replica.sync({ employeeAttendance: [{ id: 'shift', clock_out: last }] });
    await expect.poll(() => useStaffPasses.getState().waiting).toEqual([]);
    await isGone(alert);
  });

  // The start decides what the earlier pass means. After 12.5 hours it still belongs to the
  // evening's shift, and the morning stands alone; after 15 hours it opens the new day, and the
  // card reads from it to the later pass.
  it.each([
    [
      'a late exit of the evening is no entry of the next morning',
      '2026-03-09T16:00:00Z',
      '2026-03-10T04:30:00.000Z',
      false,
    ],
    [
      'the first pass of the morning after a forgotten exit is the entry',
      '2026-03-09T21:00:00Z',
      '2026-03-10T12:00:00.000Z',
      true,
    ],
  ])('%s', async (_, checkInTime, earlier, isEntry) => {
    const morning = '2026-03-10T17:00:00.000Z';
    await passAt(checkInTime, earlier, morning);
    await expect.element(alert).toHaveTextContent(`${isEntry ? earlier : morning}–${morning}`);
  });
});

it('registers the last pass after a long shift, where the first one might have been the next entry', async () => {
  vi.useFakeTimers({ now: new Date('2026-03-10T18:00:00Z'), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const shift = { id: 'night', employee_id: 'Eva', work_date: '2026-03-09', clock_in: '2026-03-10T03:00:00Z' };
  // The shift begins at 03:00 UTC. The passes follow 12.5 hours and 14 hours 58 minutes later, so
  // the first could be the start of another shift and the last the end of this one.
  const { door, replica } = await open({ rows: { employees: [{ id: 'Eva' }], employeeAttendance: [shift] } });
  const passAt = (accessTime: string) => {
    const todayAttendance = { hasCheckedIn: true, hasCheckedOut: false, checkInTime: shift.clock_in };
    const employeeInfo = {
      ...STAFF.employeeInfo,
      employeeId: 'Eva',
      todayAttendance: { ...todayAttendance, attendanceId: 'night', workDate: '' },
    };
    door.arrive(doorEvent('Eva', { accessTime, employeeInfo }));
  };
  const [first, last] = ['2026-03-10T15:30:00.000Z', '2026-03-10T17:58:00.000Z'];
  passAt(first);
  passAt(last);
  // The card offers both readings, with the first pass as a possible entry and the last as the
  // exit. Once the last is stored as the end, the first must not come back as an entry.
  await expect.element(alert).toHaveTextContent(`${first}–${last}`);
  await button('Terminar').click();
  await replica.sync({ employeeAttendance: [{ id: 'night', clock_out: last }] });
  await expect.poll(() => useStaffPasses.getState().waiting).toEqual([]);
  await isGone(alert);
});

describe('a shift whose entry nobody answered until later', () => {
  beforeEach(() => {
    vi.useFakeTimers({ now: new Date('2026-03-11T20:00:00Z'), toFake: ['Date'] });
    return () => void vi.useRealTimers();
  });

  // Nothing has been registered when these arrive, so every event says that no shift has begun.
  // Which pass is the entry and which the exit has to follow from the queue and the replica.
  const arriveAt = (door: Awaited<ReturnType<typeof open>>['door'], ...times: string[]) => {
    for (const accessTime of times)
      door.arrive(doorEvent('Eva', { accessTime, employeeInfo: { ...STAFF.employeeInfo, employeeId: 'Eva' } }));
  };
  const entryOf = (id: string, clock_in: string) => ({
    id,
    employee_id: 'Eva',
    work_date: clock_in.slice(0, 10),
    clock_in,
    clock_out: null,
  });

  it.each([
    ['of nine hours', '2026-03-11T10:00:00.000Z', '2026-03-11T19:00:00.000Z'],
    ['of 13 hours over midnight', '2026-03-11T02:00:00.000Z', '2026-03-11T15:00:00.000Z'],
  ])('%s gets its entry, then its exit, and nothing returns after them', async (_, entry, exit) => {
    const { door, replica } = await open({ rows: { employees: [{ id: 'Eva' }] } });
    arriveAt(door, entry, exit);
    await expect.element(alert).toHaveTextContent(`${entry}–${exit}`);
    // Comes before "Terminar", so that the open shift is known by the time the panel completes.
    // The remaining pass is then shown as an exit, with its own time on both sides.
    await replica.sync({ employeeAttendance: [entryOf('shift', entry)] });
    await button('Terminar').click();
    await expect.element(alert).toHaveTextContent(`${exit}–${exit}`);
    await button('Omitir').click();
    await expect.poll(() => useStaffPasses.getState().waiting).toEqual([]);
    await isGone(alert);
  });

  it('does not lend its exit to the next shift as an entry', async () => {
    // The exit comes 8 hours after the entry, and the next pass another 8 hours later. The first
    // card spans from the entry to the latest pass; the one in the middle gets its turn once the
    // entry is registered.
    const [entry, exit, next] = ['2026-03-10T21:00:00.000Z', '2026-03-11T05:00:00.000Z', '2026-03-11T13:00:00.000Z'];
    const { door, replica } = await open({ rows: { employees: [{ id: 'Eva' }] } });
    arriveAt(door, entry, exit, next);
    await expect.element(alert).toHaveTextContent(`${entry}–${next}`);
    await replica.sync({ employeeAttendance: [entryOf('shift', entry)] });
    await button('Terminar').click();
    await expect.element(alert).toHaveTextContent(`${exit}–${exit}`);
    // With the end stored, the exit has been used up. The last pass is then the entry of a new
    // shift and not another end of the old one.
    await replica.sync({ employeeAttendance: [{ id: 'shift', clock_out: exit }] });
    await button('Terminar').click();
    await expect.element(alert).toHaveTextContent(`${next}–${next}`);
    await replica.sync({ employeeAttendance: [entryOf('next', next)] });
    await isGone(alert);
    expect(useStaffPasses.getState().waiting).toEqual([]);
  });
});

it('takes the focus back from the page under it, and after an event has replaced the button that had it', async () => {
  const { door } = await open({ under: <input aria-label="Efectivo" /> });
  const cash = page.getByLabelText('Efectivo').element() as HTMLElement;
  door.arrive(doorEvent('Ana', REFUSED));
  await expect.element(alert).toHaveFocus();
  // The field had no focus when the event came, so the alert is modal and draws the focus back. A
  // field that was already being typed in would have kept it.
  cash.focus();
  await expect.element(alert).toHaveFocus();

  // The event renews the card and removes the button that has the focus. The browser would leave
  // the focus on the body, where keys no longer reach the alert, so the alert has to take it
  // again.
  (button('Dar acceso').element() as HTMLElement).focus();
  door.arrive(doorEvent('Beto', REFUSED));
  await expect.element(alert).toHaveFocus();
});

describe('access by hand', () => {
  // An event may not know its terminal. The device is then left out of the request altogether, and
  // "unknown" is not sent as if it were an id.
  it.each([
    ['side-door', { deviceId: 'side-door' }],
    ['unknown', {}],
  ])('opens the terminal "%s" of the event, and keeps the input after a refusal', async (deviceId, sent) => {
    const { door } = await open();
    // The first call is refused with an envelope, the second rejects and the third gets the
    // double's usual answer. The dialog stays open with its input through the first two.
    door.grantManualAccess.mockResolvedValueOnce(errorResult('NO_DEVICE', 'No hay ningún terminal'));
    door.arrive(doorEvent('Ana', { ...REFUSED, deviceId }));
    await button('Dar acceso').click();
    await page.getByLabelText('Detalle (opcional)').fill('  trae yeso ');
    await button('Abrir torniquete').click();
    await shows('No hay ningún terminal');
    // A broken bridge is logged besides being shown to the user, so the console is silenced here
    // and the entry counted.
    const said = vi.spyOn(console, 'error').mockReturnValue();
    door.grantManualAccess.mockRejectedValueOnce(new Error('Bridge closed'));
    await button('Abrir torniquete').click();
    await shows('No se pudo hablar con el torniquete. Vuelve a intentarlo.');
    expect(said).toHaveBeenCalledOnce();
    await button('Abrir torniquete').click();
    await shows('Acceso concedido a Ana');
    await isGone(alert);
    const request = {
      memberId: 'Ana',
      actorUserId: 'u1',
      motivo: 'El lector no reconoció su huella — trae yeso',
      ...sent,
    };
    // Three equal requests show that neither failure changed the input. The detail typed as "
    // trae yeso " is trimmed and joined to the chosen reason with a dash.
    expect(door.grantManualAccess.mock.calls).toEqual([[request], [request], [request]]);
  });

  it('asks for the door where the terminal of the event is unknown and there are several', async () => {
    const { door } = await open();
    const { setSnapshot } = useTerminalStatusStore.getState();
    // The status store outlives the render, so the terminals are removed again after the test;
    // otherwise later tests would see two doors.
    onTestFinished(() => setSnapshot([]));
    // The first terminal is absent, so the second one is preselected although it comes later in
    // the list.
    setSnapshot([presenceOf({ deviceId: 'a', state: 'ABSENT' }), presenceOf({ deviceId: 'b', deviceName: 'Trasera' })]);
    door.arrive(doorEvent('Ana', { ...REFUSED, deviceId: 'unknown' }));
    await button('Dar acceso').click();
    await expect.element(page.getByLabelText('Puerta')).toHaveTextContent('Trasera');
    await button('Abrir torniquete').click();
    await shows('Acceso concedido a Ana');
    expect(door.grantManualAccess).toHaveBeenCalledWith(expect.objectContaining({ deviceId: 'b' }));

    door.arrive(doorEvent('Beto', REFUSED));
    await expect.element(alert).toHaveTextContent('Beto');
    await button('Dar acceso').click();
    await expect.element(button('Abrir torniquete')).toBeVisible();
    // Beto's event names its terminal, so there is nothing to choose even though two are known.
    expect(page.getByLabelText('Puerta').query()).toBeNull();
  });

  // The last column is the door expected in the request. Another person's event must not change
  // it, so it stays at Ana's own; a newer event of Ana herself moves it to the door where she
  // stands now.
  it.each([
    ['of somebody else', 'Beto', 'side-door'],
    ['of the same person, at another door', 'Ana', 'back-door'],
  ])('goes to the person for whom it was opened, whatever the next event is: one %s', async (_, next, deviceId) => {
    const { door } = await open();
    door.arrive(doorEvent('Ana', REFUSED));
    await button('Dar acceso').click();
    await page.getByLabelText('Detalle (opcional)').fill('trae');
    door.arrive(doorEvent(next, { ...REFUSED, deviceId: 'back-door' }));
    // The keys go on in the same field, which shows that the arriving event neither closed the
    // dialog nor moved the focus. The two halves add up to "trae yeso".
    await userEvent.keyboard(' yeso');
    await button('Abrir torniquete').click();
    await shows('Acceso concedido a Ana');
    expect(door.grantManualAccess).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ memberId: 'Ana', deviceId, motivo: 'El lector no reconoció su huella — trae yeso' }),
    );
    if (next === 'Ana') {
      await isGone(alert);
      return;
    }
    // The next person gets a dialog of their own.
    await button('Dar acceso').click();
    await expect.element(page.getByRole('dialog', { name: 'Dar acceso a Beto' })).toBeVisible();
    await expect.element(page.getByLabelText('Detalle (opcional)')).toHaveValue('');
  });

  it("doesn't close the alert of somebody who came while the answer was on its way", async () => {
    const { door } = await open();
    door.grantManualAccess.mockImplementationOnce(async () => {
      // Beto arrives while the request is still being answered. Closing whatever alert is open
      // after success would take away his, so the alert must be closed for the person who was let
      // in.
      door.arrive(doorEvent('Beto', REFUSED));
      return okResult({});
    });
    door.arrive(doorEvent('Ana', REFUSED));
    await button('Dar acceso').click();
    await button('Abrir torniquete').click();
    await shows('Acceso concedido a Ana');
    await button('Ver Detalles').click();
    await expect.element(alert).toHaveTextContent('Beto');
  });
});

describe('balances and loans', () => {
  const DEBT: PendingPayment = {
    saleId: 's1',
    total: 500,
    remainingAmount: 0.8,
    createdAt: '2026-02-05',
    payments: [],
  };
  const LOAN: PendingLoan = {
    loanId: 'l1',
    itemName: 'Toalla azul',
    itemType: 'TOWEL',
    loanedAt: '2026-02-05',
    expectedReturnDate: '2026-02-06',
    conditionWhenLoaned: 'GOOD',
  };
  const owing = () => doorEvent('Ana', {}, { pendingPayments: [DEBT], pendingLoans: [LOAN] });
  // The row matches the event's debt: 500 less 499.20 leaves 0.80. Tests change one of the two
  // sides to see what happens when they disagree.
  const rowsWith = (sale: TestRow<'sales'> = {}, status: 'OPEN' | 'PAUSED' = 'OPEN') => ({
    sales: [{ id: 's1', total: 500, paid_amount: 499.2, remaining_amount: 0.8, status: 'COMPLETED' as const, ...sale }],
    cashRegisterSessions: [{ id: 'c1', branch_id: 'b1', user_id: 'u1', register_id: 'MAIN-REGISTER', status }],
  });
  async function openDetails(options: Parameters<typeof open>[0]) {
    const screen = await open(options);
    screen.door.arrive(owing());
    await button('Ver Detalles').click();
    return screen;
  }
  // The first button opens the form and the second, with a capital P, submits it. Waiting for the
  // field to go ensures that one payment has finished before the next begins.
  async function pay(amount: string) {
    await button('Registrar pago').click();
    await page.getByLabelText('Monto a Pagar').fill(amount);
    await button('Registrar Pago').click();
    await isGone(page.getByLabelText('Monto a Pagar'));
  }

  it('takes payments until no cent is left; the next event has its own balance, but a returned loan stays returned', async () => {
    const { door, replica } = await openDetails({ rows: rowsWith() });
    // As fractions of a peso these two fall short of the balance.
    await pay('0.10');
    await shows('Abono registrado');
    await pay('0.70');
    await expect.element(alert).toHaveTextContent(/Pagado.*Total Pendiente:\$0\.00/);
    // Looks at the stored payments and not just at the screen: both amounts are kept as typed and
    // belong to the open cash session.
    const stored = await replica.adapter.query('SELECT amount, session_id FROM sale_payments ORDER BY amount');
    expect(stored.data).toEqual([0.1, 0.7].map((amount) => ({ amount, session_id: 'c1' })));

    await button('Registrar devolución').click();
    await button('Devolver').click();
    await shows('Devolución registrada correctamente');
    // The event is the same as before and still reports 0.80 and the loan. The balance shown is
    // taken from it again, while the return is remembered by loan.
    door.arrive(owing());
    await button('Ver Detalles').click();
    await expect.element(alert).toHaveTextContent(/Total Pendiente:\$0\.80.*Devuelto/);
  });

  it('name a debt of which the user sees no amount, and offer no payment of it', async () => {
    const { door } = await open({ rows: {} });
    const unseenDebts = [{ saleId: 's2', createdAt: '2026-02-05', description: 'Anual' }];
    door.arrive(doorEvent('Ana', {}, { unseenDebts }));
    await expect.element(alert).toHaveTextContent(/Pagos PendientesAnual/);
    await button('Ver Detalles').click();
    await expect.element(alert).toHaveTextContent(/Pagos Pendientes \(1\)AnualPendiente/);
    // An amount, a total or a payment button would reveal or require a sum that this user does not
    // see. The text is read once, after the details have appeared.
    expect(alert.element().textContent).not.toMatch(/\$|Total|Registrar pago|Ir a Cortes/);

    // A sum of the others alone would be taken for all.
    door.arrive(doorEvent('Ana', {}, { pendingPayments: [DEBT], unseenDebts }));
    await expect.element(alert).toHaveTextContent(/\$0\.80Anual/);
    expect(alert.element().textContent).not.toContain('Total');
  });

  it('keeps the Enter after the last payment away from the till under it', async () => {
    const charge = vi.fn();
    const { door } = await open({ rows: rowsWith(), under: <button onClick={charge}>Cobrar</button> });
    // With the focus on the till's button beforehand, it is where the focus would go if the alert
    // let it slip. The payment button disappears after the last payment, and that is the moment at
    // risk.
    (button('Cobrar').element() as HTMLElement).focus();
    door.arrive(doorEvent('Ana', {}, { pendingPayments: [DEBT] }));
    await button('Ver Detalles').click();
    await pay('0.80');
    await expect.element(alert).toHaveTextContent('Pagado');
    await userEvent.keyboard('{Enter}');
    expect(charge).not.toHaveBeenCalled();
    await userEvent.keyboard('{Escape}');
    await expect.element(button('Cobrar')).toHaveFocus();
  });

  it('lets a payment be finished although the next person replaces the alert', async () => {
    const { door } = await openDetails({ rows: rowsWith() });
    await button('Registrar pago').click();
    await page.getByLabelText('Monto a Pagar').fill('0.5');
    // Beto takes over the alert while the amount is being typed. The payment keeps its own sale
    // and is still sent by the Enter.
    door.arrive(doorEvent('Beto', REFUSED));
    await userEvent.keyboard('{Enter}');
    await shows('Pago de $0.50 registrado');
    await expect.element(alert).toHaveTextContent('Beto');
  });

  // The event says that 0.80 is owed, but the stored sale has changed since. The form is refused
  // on the strength of the stored row, and the badge shows "Pagado" when nothing is owed and keeps
  // the amount for a cancelled sale.
  it.each([
    [{ status: 'CANCELLED' }, 'No puedes abonar a una venta anulada', '$0.80'],
    [{ remaining_amount: 0 }, 'Esta venta ya no tiene saldo pendiente', 'Pagado'],
  ] as const)('takes no payment for a sale that is now %j', async (sale, message, badge) => {
    await openDetails({ rows: rowsWith(sale) });
    await button('Registrar pago').click();
    await shows(message);
    await expect.element(page.getByRole('article', { name: 'Venta pendiente' })).toHaveTextContent(badge);
    await isGone(page.getByLabelText('Monto a Pagar'));
  });

  it('says into whose drawer a payment goes, when it is a colleague’s', async () => {
    // The session is taken out of the rows and put back with another owner. The payment is still
    // allowed, and the user is told whose cut it will show up in.
    const { cashRegisterSessions, ...rows } = rowsWith();
    await openDetails({
      rows: {
        ...rows,
        users: [{ id: 'u2', name: 'Laura' }],
        cashRegisterSessions: cashRegisterSessions.map((session) => ({ ...session, user_id: 'u2' })),
      },
    });
    await button('Registrar pago').click();
    const whose = page.getByText('El turno abierto es de Laura: lo que cobres aparece en su corte');
    await expect.element(whose).toBeVisible();
  });

  it('leads to the cuts while the session is paused', async () => {
    const { history } = await openDetails({ rows: rowsWith({}, 'PAUSED') });
    await expect.element(button('Registrar pago')).toBeDisabled();
    await button('Ir a Cortes').click();
    await isGone(alert);
    // The route is no element, so a retrying element assertion cannot wait for it.
    await vi.waitFor(() => expect(history.at(-1)).toBe('/day-sales'));
  });

  it('offers no action to who lacks the rights', async () => {
    const { door } = await open({ grants: {}, rows: rowsWith() });
    // Combines debts and a loan with a refusal, so that each kind of action would have a reason to
    // appear. With no grants, the information has to remain and the buttons have to be absent.
    door.arrive({ ...owing(), ...REFUSED });
    await shows('Acceso denegado');
    await isGone(button('Dar acceso'));
    await button('Ver Detalles').click();
    await shows('Toalla azul');
    await expect.element(alert).not.toHaveTextContent(/Registrar|Ir a Cortes/);
  });
});
