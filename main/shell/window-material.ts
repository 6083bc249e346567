/** Which background the system can give the window. */
import type { MaterialDeVentana } from '@main/bridge/contract';

const FIRST_WINDOWS_11_BUILD_WITH_MATERIALS = 22621;

export function windowMaterial(platform: NodeJS.Platform, release: string): MaterialDeVentana {
  if (platform === 'darwin') return 'transparente';
  if (platform !== 'win32') return 'ninguno';
  const build = release.split('.')[2] ?? '';
  // Release '10.0.22631' gives build 22631 and so 'acrylic'; '10.0.19045', or a release without a
  // numeric third part, gives 'ninguno'.
  return /^\d+$/.test(build) && Number(build) >= FIRST_WINDOWS_11_BUILD_WITH_MATERIALS ? 'acrylic' : 'ninguno';
}
