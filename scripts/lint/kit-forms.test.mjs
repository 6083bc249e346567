import { RuleTester } from 'oxlint/plugins-dev';
import { describe, it } from 'vitest';
import { kitForms } from './kit-forms.mjs';

RuleTester.describe = describe;
RuleTester.it = it;

/** @type {(code: string) => { code: string, filename: string }} */
const inScreen = (code) => ({ code, filename: 'any.tsx' });

new RuleTester().run('kit-forms', /** @type {any} */ (kitForms), {
  valid: [
    '<Input type="date" />',
    '<TimePicker className="w-36" />',
    '<DialogContent size="wide" className="h-[80dvh] overflow-hidden" />',
  ].map(inScreen),
  invalid: [
    '<Input type="time" />',
    '<input type="color" />',
    '<DialogContent className="max-w-xl" />',
    '<DialogContent className={`${FORM} w-[640px]`} />',
  ].map((code) => ({ ...inScreen(code), errors: 1 })),
});
