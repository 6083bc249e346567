/** What the user will see once they let an update install. */

const INSTALL_STEPS = [
  'Windows te pedirá permiso: responde «Sí».',
  'Verás el instalador. Al terminar, pulsa «Terminar» y Nubo Desk se vuelve a abrir.',
];
/**
 * Kept out of the numbered list because it describes an outcome, not something to do.
 */
const INSTALL_NOTE =
  'Tus datos y lo pendiente por subir se conservan. Si respondes «No», Nubo Desk se cierra sin cambios: vuelve a abrirlo y, con internet, el aviso vuelve en un minuto.';

/**
 * Takes no props. The texts serve as keys, so no two steps may be equal; the list numbers them in
 * array order.
 */
export const InstallSteps = () => (
  <>
    <ol className="flex list-decimal flex-col gap-1 pl-5">
      {INSTALL_STEPS.map((step) => (
        <li key={step}>{step}</li>
      ))}
    </ol>
    <p className="text-sm text-secondary">{INSTALL_NOTE}</p>
  </>
);
