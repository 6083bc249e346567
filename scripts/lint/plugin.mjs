// The project's own lint rules.
import { importDirection } from './import-direction.mjs';
import { storedInstants } from './stored-instants.mjs';

export default {
  meta: { name: 'nubo' },
  rules: { 'import-direction': importDirection, 'stored-instants': storedInstants },
};
