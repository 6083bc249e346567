/** What the live test says when no usable access arrived, or when the link kept dropping. */
import { useEffect, useState } from 'react';
import { Alert } from '@/common/ui/feedback/alert';
import { answerOf } from '@/features/access-control/public/bridge-answer';
import type { LinkStabilityReport } from '@main/bridge/types/terminal-network.types';
import { type BacklogDiagnosis, formatBacklog, wholeSeconds } from './judge-test-event';

/**
 * Has no 'atrasado' entry because that title carries the measured backlog; NoEventDiagnosis builds
 * it and looks up the other kinds here.
 */
const TITLES = {
  reloj: 'Los avisos del terminal no traen una hora creíble',
  'sin-dedo': 'No llegó ninguna huella',
  nada: 'No llegó ningún evento',
};

/**
 * Typed over every kind, so a kind added to BacklogDiagnosis doesn't compile until it has its
 * advice.
 */
const ADVICE: Record<BacklogDiagnosis['kind'], string> = {
  atrasado:
    'El terminal sí habla con esta computadora, pero estaba entregando avisos que guardó mientras no tenía conexión. Si pusiste el dedo, tu huella quedó formada detrás de ellos. Espera unos minutos a que se vacíe la cola y vuelve a probar. Si el atraso no baja, revisa el cable.',
  reloj:
    'El terminal sí habla con esta computadora, pero lo que mandó durante la espera venía sin hora o con una hora imposible, así que no se puede saber si una huella es de ahora. Casi siempre son avisos viejos que el terminal guardó: espera unos minutos y vuelve a probar. Si reiniciaste el terminal, vuelve al paso anterior para sincronizar su reloj.',
  'sin-dedo':
    'El terminal sí habla con esta computadora, pero durante la espera no llegó ninguna huella. Vuelve a probar y pon el dedo mientras corre el contador. Si lo pusiste, revisa el cable del terminal: cuando el enlace se cae, la huella se queda esperando en el terminal y llega tarde.',
  nada: 'Revisa que el firewall permita el puerto 8081 y que el terminal esté en la misma red. Puedes reintentar o reiniciar el terminal.',
};

/** Another program may hold the port of the events, and then neither the terminal nor the firewall is at fault. */
function useIsDeaf(): boolean {
  // Starts false, so the diagnosis shows at once and is replaced only if the answer says that the
  // server is down.
  const [isDeaf, setIsDeaf] = useState(false);
  // Asks once per mount. A new test brings back the countdown, which unmounts the diagnosis, so
  // the next timeout asks again.
  useEffect(() => {
    const status = answerOf(() => window.api!.accessControl.getEventServerStatus(), {
      log: '[TerminalSetup] getEventServerStatus:',
    });
    // Only a successful answer can report deafness. A failed call says nothing about the port, so
    // the ordinary diagnosis stays.
    void status.then((answer) => setIsDeaf(answer.success && !answer.data.isRunning));
  }, []);
  return isDeaf;
}

export function NoEventDiagnosis({ diagnosis }: { diagnosis: BacklogDiagnosis }) {
  const isDeaf = useIsDeaf();
  // Comes before the diagnosis: while nothing listens on this computer, advice about the finger,
  // the cable or the clock would send the person to the wrong place.
  if (isDeaf)
    return (
      <Alert kind="warning" title="Esta computadora no está recibiendo avisos">
        Otro programa está usando el puerto 8081, por el que llegan los avisos del terminal. Ciérralo, espera un minuto
        y vuelve a probar.
      </Alert>
    );
  // The check on the kind also narrows the union, so atrasoMs is read only where it exists. A
  // backlog of 45,000 ms reads "45 s" in the title, and 150,000 ms reads "3 min".
  return (
    <Alert
      kind="warning"
      title={
        diagnosis.kind === 'atrasado'
          ? `El terminal iba ${formatBacklog(diagnosis.atrasoMs)} atrasado en su último aviso`
          : TITLES[diagnosis.kind]
      }
    >
      {ADVICE[diagnosis.kind]}
    </Alert>
  );
}

/**
 * Accepts a missing report and renders nothing for it or for a link that never dropped, so the
 * caller can place it without a condition of its own.
 */
export function LinkFlapReport({ report }: { report: LinkStabilityReport | null }) {
  if (!report || report.transitions === 0) return null;
  const { nicAlias, transitions, durationMs, upPercent } = report;
  // The clause on the longest drop depends on the rounded value: a drop of 400 ms rounds to 0 and
  // is left out rather than shown as "0 s", while 600 ms reads "1 s".
  const longest = wholeSeconds(report.longestDownMs);
  return (
    <Alert kind="warning" title="El enlace de red es intermitente">
      {nicAlias ? `La tarjeta ${nicAlias}` : 'El enlace de red'} perdió la conexión {transitions}{' '}
      {transitions === 1 ? 'vez' : 'veces'} en {wholeSeconds(durationMs)} s (estuvo disponible el {upPercent} % del
      tiempo{longest > 0 && `, con una caída de hasta ${longest} s`}). Mientras eso pase, los accesos se acumulan en el
      terminal y llegan tarde aunque todo lo demás esté bien. Revisa el cable de red y, si el terminal usa un adaptador
      USB, conéctalo directo a la computadora en vez de a un hub.
    </Alert>
  );
}
