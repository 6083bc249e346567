/*
 * Runs the form dialog in a real browser and checks what a user would notice: where the focus is,
 * which fields are disabled, which texts show. A small host component keeps the form outside the
 * dialog, so its state outlives a closing and a test can open the dialog again to see what was
 * kept. Saving is a promise that stays pending until the test settles it, which makes the states
 * before, during and after a save observable. Tests start by opening the dialog and waiting for
 * the focus, because the typing that follows goes to whatever is focused.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { z } from 'zod';
import { ActionError } from '../../async/action-error';
import { Input } from '../fields/input';
import { keepFocusAfterRemovals } from '../focus-after-removal';
import { Dialog, DialogContent } from '../overlays/dialog';
import { FormField } from './form';
import { FormDialog, type FormDialogProps } from './form-dialog';
import { useZodForm } from './use-zod-form';

/**
 * The trim runs before the length check, so a name of blanks is invalid and " Anual " is submitted
 * as "Anual". An empty note passes.
 */
const schema = z.object({ name: z.string().trim().min(1, 'Escribe el nombre'), note: z.string() });
type Values = z.infer<typeof schema>;
type Options = Partial<FormDialogProps<Values, Values>> & { proposed?: string };

function Screen(props: Options & Pick<FormDialogProps<Values, Values>, 'onSubmit'>) {
  const [open, setOpen] = useState(false);
  const [photo, setPhoto] = useState<string | null>(null);
  // The photo is state beside the form's own values; passing it here is what lets a change to it
  // count as an edit.
  const form = useZodForm(schema, { name: '', note: '' }, { alsoEdited: { photo } });
  return (
    <>
      <button
        onClick={() => {
          // Opening restarts the form in a layout effect, so a value set in this same handler
          // would be set too early. The timeout puts it after that restart.
          setOpen(true);
          // As a proposed value is, which a read brings.
          setTimeout(() => form.setValue('note', props.proposed ?? ''));
        }}
      >
        Abrir
      </button>
      <button onClick={() => setOpen(false)}>Quitar</button>
      <FormDialog form={form} open={open} onOpenChange={setOpen} title="Plan" submitLabel="Guardar" {...props}>
        <FormField control={form.control} name="name" label="Nombre">
          {(field) => <Input {...field} />}
        </FormField>
        <FormField control={form.control} name="note" label="Nota">
          {(field) => <Input {...field} />}
        </FormField>
        <button type="button" onClick={() => setPhoto('Eva')}>
          Tomar foto
        </button>
      </FormDialog>
    </>
  );
}

const dialog = page.getByRole('dialog');
const [name, note] = [page.getByLabelText('Nombre'), page.getByLabelText('Nota')];
const button = (label: string) => page.getByRole('button', { name: label });

/**
 * Waiting for the focus matters: keys sent earlier would not reach the name field.
 */
async function open() {
  await button('Abrir').click();
  await expect.element(name).toHaveFocus();
}

/**
 * Doubles as a check that nothing was asked: if the discard question came up, the dialog would
 * stay and the expectation would time out.
 */
async function close() {
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
}

/** Each submit waits until the test ends it. */
async function openDialog(options: Options = {}) {
  // One entry per submit, in order, so `saves[0]` settles the first save and a repeated submit
  // would show up as a second call.
  const saves: Record<'resolve' | 'reject', (outcome: unknown) => void>[] = [];
  const onSubmit = vi.fn((_values: Values) => new Promise((resolve, reject) => saves.push({ resolve, reject })));
  await render(<Screen onSubmit={onSubmit} {...options} />);
  await open();
  return { saves, onSubmit };
}

test('an invalid form is not saved: the footer counts the errors and the first one gets the focus', async () => {
  const { onSubmit } = await openDialog();
  await button('Guardar').click();
  await expect.element(page.getByText('Hay 1 campo por corregir')).toBeVisible();
  await expect.element(name).toHaveFocus();
  await expect.element(name).toHaveAccessibleDescription('Escribe el nombre');
  expect(onSubmit).not.toHaveBeenCalled();
  await close();
  await open();
  await expect.element(page.getByText('Escribe el nombre')).not.toBeInTheDocument();
});

/**
 * `dispatchEvent` returns false when a listener has cancelled the event, which is how a page makes
 * the browser ask before leaving. The negation turns that into true.
 */
const asksBeforeClosing = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

test('it saves once however often it is submitted, stays open meanwhile, as the window does, then returns the focus', async () => {
  const { saves, onSubmit } = await openDialog();
  await userEvent.keyboard(' Anual ');
  // Taken now, because the locator finds no element once the dialog has gone, while this reference
  // can still tell whether it is connected.
  const form = (name.element() as HTMLInputElement).form!;
  // Both submits happen in one task, before a render could disable anything, so a guard that
  // relied on rendered state would let the second one through.
  form.requestSubmit();
  form.requestSubmit();
  await expect.element(name).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Cancelar')).toBeDisabled();
  await expect.element(dialog).toHaveAttribute('data-open');
  expect(asksBeforeClosing()).toBe(true);

  saves[0]!.resolve(undefined);
  // Also between the save and the render that closes it, and while it fades out.
  await vi.waitFor(
    () => {
      // Repeated about every millisecond until the form leaves the page, so that a submit also
      // falls into the closing phase. The check below throws until then, which keeps the loop
      // going.
      if (form.isConnected) form.requestSubmit();
      expect(form.isConnected).toBe(false);
    },
    { interval: 1 },
  );
  expect(onSubmit.mock.calls).toEqual([[{ name: 'Anual', note: '' }]]);
  await expect.element(button('Abrir')).toHaveFocus();
  expect(asksBeforeClosing()).toBe(false);
  await open();
  await expect.element(name).toHaveValue('');
});

test.each([
  [new ActionError('Ese plan ya existe'), 'Ese plan ya existe'],
  [new TypeError('x is not a function'), 'No se pudo guardar. Vuelve a intentarlo.'],
])('after %s it keeps the values and the focus, and says why', async (error, text) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { saves, onSubmit } = await openDialog();
  // Tab moves to the note before Enter submits, so the focus expected after the failure is on the
  // second field and can't be mistaken for the initial focus on the first.
  await userEvent.keyboard('Anual{Tab}{Enter}');
  await expect.element(note).toBeDisabled();
  saves[0]!.reject(error);
  await expect.element(page.getByRole('alert')).toHaveTextContent(text);
  await expect.element(note).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  expect(onSubmit).toHaveBeenLastCalledWith({ name: 'Anual', note: '' });
  expect(onSubmit).toHaveBeenCalledTimes(2);
});

test('the retry field is focused and selected by the time the failure shows', async () => {
  const { saves } = await openDialog({ retryField: 'name' });
  await userEvent.keyboard('Anual{Tab}{Enter}');
  await expect.element(note).toBeDisabled();
  // Watching starts before the rejection and reads the selection when the alert first appears.
  // Polling afterwards would also pass if the focus arrived late. The focus was in the empty note,
  // so "Anual" can only come from the name field.
  const selected = new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      if (!page.getByRole('alert').query()) return;
      observer.disconnect();
      const { value, selectionStart, selectionEnd } = document.activeElement as HTMLInputElement;
      resolve(value?.slice(selectionStart!, selectionEnd!));
    });
    observer.observe(document.body, { childList: true, subtree: true });
  });
  saves[0]!.reject(new ActionError('Ese plan ya existe'));
  expect(await selected).toBe('Anual');
});

test('a disabled action says why, and Enter does not get past it', async () => {
  const { onSubmit } = await openDialog({ disabledReason: 'Sin conexión' });
  await userEvent.keyboard('Anual{Enter}');
  // Enter is already stopped by the disabled submit button; `requestSubmit` without a submitter
  // goes past the button, so the form itself has to refuse.
  (name.element() as HTMLInputElement).form!.requestSubmit();
  await expect.element(page.getByText('Sin conexión')).toBeVisible();
  await expect.element(button('Guardar')).toBeDisabled();
  expect(onSubmit).not.toHaveBeenCalled();
});

test.each(['resolve', 'reject'] as const)(
  'closed while it saves, the late outcome (%s) leaves the next opening alone',
  async (outcome) => {
    const { saves } = await openDialog({ closeWhileSaving: true });
    await userEvent.keyboard('Anual{Enter}');
    await expect.element(name).toBeDisabled();
    await close();
    // Not `open()`, which waits for the focus: the first save is still pending, so the fields are
    // disabled and can't take it.
    await button('Abrir').click();
    await expect.element(button('Guardar')).toBeDisabled();
    saves[0]![outcome](new ActionError('Ese plan ya existe'));
    await expect.element(button('Guardar')).toBeEnabled();
    // A late success must not run the closing step against this new opening, nor a late failure
    // put its alert in it.
    await expect.element(dialog).toHaveAttribute('data-open');
    expect(page.getByRole('alert').query()).toBeNull();
  },
);

test('with keepValues, cancelling keeps what was typed and saving clears it', async () => {
  const { saves } = await openDialog({ keepValues: true });
  await userEvent.keyboard('Anual');
  await close();
  await open();
  await expect.element(name).toHaveValue('Anual');
  await button('Guardar').click();
  await expect.element(name).toBeDisabled();
  saves[0]!.resolve(undefined);
  await expect.element(dialog).not.toBeInTheDocument();
  await open();
  await expect.element(name).toHaveValue('');
});

test('a dialog that interrupts a save, as the re-login does, leaves the focus in the form and not behind it', async () => {
  const { saves } = await openDialog();
  await userEvent.keyboard('Mensual{Enter}');
  await expect.element(name).toBeDisabled();
  // A disabled field loses the focus, so the second dialog opens while the focus is on nothing and
  // has no field to return it to.
  await expect.poll(() => document.activeElement).toBe(document.body);
  // Kept as an element, since the role locator would match two dialogs once the other one is open.
  const form = dialog.element();
  await render(
    <main tabIndex={-1}>
      <Dialog defaultOpen>
        <DialogContent aria-label="Vuelve a entrar">
          <Input aria-label="Contraseña" />
        </DialogContent>
      </Dialog>
    </main>,
  );
  await expect.element(page.getByLabelText('Contraseña')).toHaveFocus();
  saves[0]!.reject(new ActionError('Tu sesión expiró'));
  await expect.element(name).toBeEnabled();

  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByLabelText('Contraseña')).not.toBeInTheDocument();
  await expect.poll(() => form.contains(document.activeElement)).toBe(true);
  await expect.element(name).toHaveValue('Mensual');
});

const question = page.getByRole('alertdialog', { name: '¿Descartar los cambios?' });

test.each([
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['"Cancelar"', () => button('Cancelar').click()],
  ['the cross', () => button('Close').click()],
  ['a click outside', () => page.elementLocator(document.body).click({ position: { x: 5, y: 5 } })],
])('%s asks before what was typed is lost, and Escape leads back to the field', async (_way, leave) => {
  // Starts the focus keeper for this test and hands the stop function it returns to the clean-up,
  // so its listeners don't reach into later tests.
  onTestFinished(keepFocusAfterRemovals());
  await openDialog();
  await userEvent.keyboard('Anual');
  await leave();
  await expect.element(question).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(name).toHaveFocus();
  await expect.element(name).toHaveValue('Anual');

  await leave();
  await button('Descartar cambios').click();
  await expect.element(dialog).not.toBeInTheDocument();
  await open();
  await expect.element(name).toHaveValue('');
});

test('closing asks nothing after a text was removed again, although the program filled in another field', async () => {
  await openDialog({ proposed: 'Efectivo' });
  await expect.element(note).toHaveValue('Efectivo');
  // The name ends as it began, empty, while the note holds "Efectivo" instead of its default.
  // `close()` passes only if that difference is not taken for the user's.
  await userEvent.keyboard('Anual{Control>}a{/Control}{Backspace}');
  await close();
});

test('what is edited beside the form is asked about too', async () => {
  await openDialog();
  await button('Tomar foto').click();
  await userEvent.keyboard('{Escape}');
  await expect.element(question).toBeVisible();
});

test('a dialog that the program closes takes its question with it', async () => {
  await openDialog();
  await userEvent.keyboard('Anual{Escape}');
  await expect.element(question).toBeVisible();
  // Found by text and clicked through the DOM, which works although the open dialogs lie over the
  // button.
  (page.getByText('Quitar').element() as HTMLElement).click();
  await expect.element(dialog).not.toBeInTheDocument();
  await open();
  // Typing makes the form edited again, which would bring back a question that had only been
  // hidden with its dialog.
  await userEvent.keyboard('Mensual');
  expect(question.query()).toBeNull();
});

test('the schema tells which fields may stay empty', async () => {
  await openDialog();
  const marks = [name, note].map((field) => {
    // The mark is generated content of the inner span, so it is not in the label's text and has to
    // be read from the computed style.
    const label = document.querySelector(`label[for="${field.element().id}"] span span`)!;
    return [getComputedStyle(label, '::after').content, field.element().getAttribute('aria-required')];
  });
  expect(marks).toEqual([
    [expect.stringContaining('*'), 'true'],
    [expect.stringContaining('opcional'), null],
  ]);
});
