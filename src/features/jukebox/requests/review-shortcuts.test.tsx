/*
 * Checks which key presses become a review command and which layers on the page hold the keys
 * back. Each case writes its HTML into the real document body, because the answer depends on the
 * target's ancestors and on what is visible.
 */
import { afterEach, expect, test } from 'vitest';
import { isOverlayOpen, reviewShortcut } from './review-selection';

afterEach(() => document.body.replaceChildren());

const REVIEW_AREA = (inside: string) => `<div data-rockola-revision>${inside}</div>`;

// Cases with empty HTML have no #target, so the key is pressed on the body itself. Unclosed tags
// are closed by the HTML parser.
test.each<[string, Partial<KeyboardEventInit>, string, string | undefined]>([
  ['on the page itself', { key: 'A', shiftKey: true }, '', 'aprobar'],
  ['on a row', { key: 'r' }, REVIEW_AREA('<button id="target">'), 'rechazar'],
  ['on a tab', { key: 'a' }, '<div role="tablist"><button id="target" role="tab">', 'aprobar'],
  ['on a link of the menu', { key: 'a' }, '<a id="target" href="#">', undefined],
  ['in a note', { key: 'a' }, REVIEW_AREA('<textarea id="target">'), undefined],
  ['in editable text', { key: 'a' }, REVIEW_AREA('<p contenteditable><b id="target">x</b>'), undefined],
  ['in a list of choices', { key: 'a' }, REVIEW_AREA('<div role="listbox"><i id="target">'), undefined],
  ['held down', { key: 'a', repeat: true }, '', undefined],
  ['with Ctrl', { key: 'a', ctrlKey: true }, '', undefined],
  ['any other key', { key: 'Enter' }, '', undefined],
])('a key %s', (_, key, html, command) => {
  document.body.innerHTML = html;
  const event = new KeyboardEvent('keydown', { ...key, bubbles: true });
  // The event has no target until it is dispatched, and reviewShortcut ignores a press whose
  // target is not an element.
  (document.querySelector('#target') ?? document.body).dispatchEvent(event);
  expect(reviewShortcut(event, { apagado: false, capaAbierta: false })).toBe(command);
  expect(reviewShortcut(event, { apagado: false, capaAbierta: true })).toBeUndefined();
});

// The hidden attribute and the visibility style are ruled out by checkVisibility; aria-hidden and
// data-toasts are found by looking up through the ancestors.
test.each([
  ['<div role="menu">x</div>', true],
  ['<div aria-modal="true">x</div>', true],
  ['<div role="dialog" hidden>x</div>', false],
  ['<div aria-hidden="true"><div role="dialog">x</div></div>', false],
  ['<div role="dialog" style="visibility: hidden">x</div>', false],
  ['<div data-toasts><div role="dialog">x</div></div>', false],
])('%s holds the keys: %s', (html, isOpen) => {
  document.body.innerHTML = html;
  expect(isOverlayOpen(document)).toBe(isOpen);
});
