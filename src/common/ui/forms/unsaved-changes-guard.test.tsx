/*
 * Exercises the question that stands between unsaved edits and leaving, in a real browser because
 * the guard listens to native events of the document and of `navigation`. Tests render a guard or
 * a small sheet, try to leave, answer the question and then check what was let through. Router
 * tests use a recorded in-memory location, so the history array shows where the app went while the
 * test page stays put.
 */
import { type MouseEvent, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { Link, Router } from 'wouter';
import { memoryLocation } from 'wouter/memory-location';
import { Sheet, SheetContent, SheetTitle } from '../overlays/sheet';
import { confirmLeaving, UnsavedChangesGuard, useDiscardConfirmation } from './unsaved-changes-guard';

/**
 * A locator is resolved at each use, so this one constant serves before, during and after the
 * question is shown.
 */
const question = page.getByRole('alertdialog', { name: '¿Descartar los cambios?' });
const press = (name: string) => page.getByRole('button', { name }).click();

test('a link is followed only after discarding, and only once', async () => {
  const { hook, history } = memoryLocation({ path: '/access/1', record: true });
  const onDiscard = vi.fn();
  await render(
    <Router hook={hook}>
      <Link href="/members">
        <b>Socios</b>
      </Link>
      <Link href="/sales">Ventas</Link>
      <UnsavedChangesGuard when what="los cambios de «Recepción»" onDiscard={onDiscard} />
    </Router>,
  );
  // The click lands on the `<b>`, so the guard has to climb to the link around it.
  await page.getByText('Socios').click();
  await expect.element(question).toHaveTextContent('Si sales ahora se pierden los cambios de «Recepción».');
  await press('Seguir editando');
  await expect.element(question).not.toBeInTheDocument();
  expect([history, onDiscard.mock.calls]).toEqual([['/access/1'], []]);

  await page.getByText('Ventas').click();
  await expect.element(question).toBeVisible();
  // Taken as an element and clicked twice in a row, since the button can still be pressed while
  // the dialog fades out. The first click empties `pending`; the second finds nothing there and
  // returns before `onDiscard`.
  const discard = page.getByRole('button', { name: 'Descartar cambios' }).element() as HTMLElement;
  discard.click();
  discard.click();
  await expect.element(question).not.toBeInTheDocument();
  expect(history).toEqual(['/access/1', '/sales']);
  expect(onDiscard).toHaveBeenCalledOnce();
});

// Columns: case name, `when`, attributes of the link, properties of the click. With `when` false
// the guard doesn't even listen; the other rows get as far as its check of the link and click.
test.each([
  ['nothing is unsaved', false, {}, {}],
  ['it opens a new window', true, { target: '_blank' }, {}],
  ['it is marked', true, { 'data-sin-aviso': '' }, {}],
  ['Ctrl is held', true, {}, { ctrlKey: true }],
  ['another mouse button is used', true, {}, { button: 1 }],
])('a link passes when %s', async (_case, when, attributes, click) => {
  // The guard stops a click it holds back in the capture phase, so this handler runs only for one
  // that passed. It cancels the default so that the test page isn't left.
  const followed = vi.fn((event: MouseEvent) => event.preventDefault());
  await render(
    <>
      <a href="#/members" onClick={followed} {...attributes}>
        Socios
      </a>
      <UnsavedChangesGuard when={when} what="los cambios" />
    </>,
  );
  const event = new window.MouseEvent('click', { bubbles: true, cancelable: true, ...click });
  page.getByText('Socios').element().dispatchEvent(event);
  expect(followed).toHaveBeenCalledOnce();
});

test('signing out asks once for what is unsaved, and goes on after discarding', async () => {
  const signOut = vi.fn();
  // A function as `when` makes the guard listen even though nothing is unsaved. It leaves the
  // event uncancelled, so `confirmLeaving` runs `signOut` itself.
  const screen = await render(<UnsavedChangesGuard when={() => false} />);
  confirmLeaving(signOut);
  expect(signOut).toHaveBeenCalledOnce();

  await screen.rerender(<UnsavedChangesGuard when />);
  confirmLeaving(signOut);
  await press('Seguir editando');
  await expect.element(question).not.toBeInTheDocument();
  expect(signOut).toHaveBeenCalledOnce();
  confirmLeaving(signOut);
  await press('Descartar cambios');
  expect(signOut).toHaveBeenCalledTimes(2);
});

// Simulated: tests run in a frame, where the browser does not let a page cancel going back.
test('going back asks only with guardsHistory, and continues to the same entry after discarding', async () => {
  // Returns false when the guard cancelled the event, true when it let the navigation pass.
  const goBack = (info?: unknown) =>
    navigation.dispatchEvent(
      Object.assign(new Event('navigate', { cancelable: true }), {
        navigationType: 'traverse',
        destination: { key: 'previous' },
        info,
      }),
    );
  const traverseTo = vi.spyOn(navigation, 'traverseTo').mockReturnValue({});
  const screen = await render(<UnsavedChangesGuard when what="los cambios" />);
  expect(goBack()).toBe(true);

  await screen.rerender(<UnsavedChangesGuard guardsHistory when what="los cambios" />);
  expect(goBack()).toBe(false);
  await press('Descartar cambios');
  // The `info` given to `traverseTo` comes back with the navigation it causes. Sending it through
  // `goBack` again shows that the guard recognises its own traversal and doesn't ask twice.
  const [key, options] = traverseTo.mock.lastCall!;
  expect([key, goBack(options?.info)]).toEqual(['previous', true]);
});

test('a page that the program opens waits for the answer, unless all has been saved by then', async () => {
  const { hook, history } = memoryLocation({ path: '/members/new', record: true });
  // Read by `when` at the moment of leaving, so changing it needs no new render.
  let isSaved = false;
  const open = () =>
    navigation.dispatchEvent(
      Object.assign(new Event('navigate', { cancelable: true }), {
        navigationType: 'push',
        destination: { url: 'https://desk.internal/index.html?tab=open#/day-sales' },
      }),
    );
  await render(
    <Router hook={hook}>
      <UnsavedChangesGuard guardsProgram when={() => !isSaved} />
    </Router>,
  );
  expect(open()).toBe(false);
  await press('Descartar cambios');
  // The path comes from the hash and the query from before it: `#/day-sales` and `?tab=open`
  // become `/day-sales?tab=open`. The guard is outside any route, so it is still mounted for the
  // next call.
  expect(history).toEqual(['/members/new', '/day-sales?tab=open']);
  isSaved = true;
  expect(open()).toBe(true);
});

function NotesSheet() {
  const [open, setOpen] = useState(true);
  const [text, setText] = useState('');
  const { confirmDiscard, discardDialog } = useDiscardConfirmation({ when: text !== '', what: 'las notas' });
  // The sheet starts open and can only be closed, so the argument is ignored.
  return (
    <Sheet open={open} onOpenChange={() => confirmDiscard(() => setOpen(false))}>
      <SheetContent>
        <SheetTitle>Notas</SheetTitle>
        <input aria-label="Texto" value={text} onChange={(event) => setText(event.target.value)} />
        {discardDialog}
      </SheetContent>
    </Sheet>
  );
}

test('closing an edited sheet asks first, and Escape returns to what was typed', async () => {
  await render(<NotesSheet />);
  const field = page.getByLabelText('Texto');
  await field.fill('Lesión');
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('heading', { name: '¿Descartar los cambios?' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(field).toHaveValue('Lesión');
  await expect.element(field).toHaveFocus();

  // Staying dropped the pending close but not the text, so Escape asks anew.
  await userEvent.keyboard('{Escape}');
  await press('Descartar cambios');
  await expect.element(field).not.toBeInTheDocument();
});

test('an unchanged sheet closes without a question', async () => {
  await render(<NotesSheet />);
  await page.getByLabelText('Texto').click();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByLabelText('Texto')).not.toBeInTheDocument();
});
