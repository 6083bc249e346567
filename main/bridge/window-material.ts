/** How the window's background reaches the page, and what it means there. */
import type { MaterialDeVentana } from './contract';

export const WINDOW_MATERIAL_ARGUMENT = '--nubo-ventana=';

export function materialFromArguments(args: readonly string[]): MaterialDeVentana {
  const value = args
    .find((argument) => argument.startsWith(WINDOW_MATERIAL_ARGUMENT))
    ?.slice(WINDOW_MATERIAL_ARGUMENT.length);
  return value === 'transparente' || value === 'acrylic' ? value : 'ninguno';
}
