// The project's own lint rules.
import { importDirection } from './import-direction.mjs';
import { kitForms } from './kit-forms.mjs';
import { storedInstants } from './stored-instants.mjs';

export default {
  meta: { name: 'nubo' },
  rules: { 'import-direction': importDirection, 'kit-forms': kitForms, 'stored-instants': storedInstants },
};
