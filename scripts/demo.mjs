// `npm run demo -- <verb>`: acts on the running demo from outside. The verbs are the files in service/demo/verbs.
import { DEMO_HOME, sendVerb } from './demo/control.mjs';

const { ok, message } = await sendVerb(DEMO_HOME, process.argv.slice(2));
console[ok ? 'log' : 'error'](message);
process.exitCode = ok ? 0 : 1;
