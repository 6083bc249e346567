// `npm start`: builds when sources changed, and opens the desk on the demo gym.
import { buildIfNeeded } from './build-if-needed.mjs';
import { runDemo } from './demo/run-demo.mjs';

buildIfNeeded();
await runDemo((demo) => demo.startDesk().ended);
