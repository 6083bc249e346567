/** What the user is told when the local database's native part didn't load, on the failure screen and in the diagnostics. */

export interface NativeExtensionFailureText {
  titulo: string;
  pasos: readonly [string, string, string];
  resumen: string;
}

/** @param downloadPage address of the product's download page, a setting of the installation */
export function nativeExtensionFailureText(downloadPage?: string): NativeExtensionFailureText {
  const page = downloadPage || 'su página de descarga';
  return {
    titulo: 'Nubo Desk no puede abrir sus datos en esta computadora.',
    pasos: [
      'No cargó uno de sus componentes. Suele faltar Microsoft Visual C++ en Windows, o la instalación quedó dañada (por ejemplo, el antivirus se llevó un archivo).',
      `Vuelve a instalar Nubo Desk desde ${page} y ábrelo de nuevo.`,
      'Si sigue igual, instala «Microsoft Visual C++ Redistributable (x64)» desde el sitio de Microsoft.',
    ],
    resumen: `No abre: no cargó un componente (falta Visual C++ o la instalación está dañada). Reinstala Nubo Desk desde ${page}.`,
  };
}
