/** What is wrong with a terminal and what to do about it, written for a receptionist. */
import { formatTime } from '@/common/days/date-texts';
import { PASSWORD_REFUSED } from '@/common/rules/access/password-refused';
import { flapWindowMinutes } from '@/common/text/flap-texts';
import { capitalized } from '@/common/text/words';
import type { FlapEvidence, PresenceState, TerminalPresence } from '@main/bridge/types/terminal-status.types';
import { avisoDelCambioDeCamino, pasoDelCambioDeCamino, textoDelCambioDeCamino } from './usb-path-texts';

/**
 * In the guides, `checking` stands for a terminal with no presence yet. With a presence the tone
 * is one of the other three.
 */
export type TerminalTone = 'ok' | 'checking' | 'warning' | 'error';

export interface TerminalGuide {
  /**
   * Null as long as there is no presence to take it from.
   */
  deviceId: string | null;
  tone: TerminalTone;
  label: string;
  titulo: string;
  explicacion: string;
  pasos: string[];
  /** What happens to the entries meanwhile. */
  mientrasTanto: string | null;
  /** Whether restarting this computer's adapter may help. */
  ofrecerReinicio: boolean;
  /**
   * Joined from up to two notes, the one for the state and the one for a moved adapter. Null when
   * there is neither, and the dialog then leaves the paragraph out.
   */
  paraElAdministrador: string | null;
}

/**
 * Four texts are required of each advice. What it leaves out, such as the steps or the restart,
 * takes the defaults in `guiaPorEstado`.
 */
type Advice = Pick<TerminalGuide, 'tone' | 'label' | 'titulo' | 'explicacion'> & Partial<TerminalGuide>;

const TERMINAL_BUFFER_NOTE =
  'Normalmente, lo que el terminal registre mientras tanto se guarda en él y llega a esta computadora cuando vuelve la conexión.';
/**
 * Exported because it is also put in by itself: `guiaDelTerminal` keeps just this hint for a
 * terminal on another network whose adapter moved.
 */
export const TERMINAL_ADMIN_HINT =
  'Si sigue igual, avisa al administrador: puede corregirlo en Configuración → Control de Acceso.';
const CABLE_STEP = 'Revisa que el cable de red del terminal esté bien conectado en los dos extremos.';
const POWER_STEP =
  'Mira la pantalla del terminal. Si está apagada o no reacciona, desconecta su corriente, espera 10 segundos y vuelve a conectarla. Tarda como un minuto en arrancar.';
/**
 * One array shared by two states, and it reaches the finished guide uncopied. Build a new array to
 * add a step, as `guiaDelTerminal` does; a push onto `pasos` would change the later guides too.
 */
const ADMINISTRATOR_STEPS = ['Esto no se arregla desde recepción: avisa al administrador.', TERMINAL_ADMIN_HINT];

/**
 * Decides both whether the sidebar button shows a problem and whether the dialog can later
 * announce a recovery, so a new tone has to be placed on one side here.
 */
export const isProblemTone = (tone: TerminalTone): boolean => tone === 'warning' || tone === 'error';

/**
 * An empty name gives «el terminal» in lower case, for use inside a sentence. At the start of one,
 * use `subject`.
 */
const terminalLabel = ({ deviceName }: TerminalPresence): string => (deviceName ? `«${deviceName}»` : 'el terminal');

/** Where a terminal that changed its address answers now. Nothing stores it until an administrator does. */
export const changedAddressOf = (presence?: TerminalPresence): string | null =>
  (presence?.state === 'IP_CHANGED' && presence.sadp?.respondedFrom) || null;

/** Where a terminal answers that is on a network out of this computer's reach, whatever its record says. */
export const foreignAddressOf = (presence?: TerminalPresence): string | null =>
  (presence?.state === 'OFF_SUBNET' && presence.sadp?.respondedFrom) || null;

/**
 * The address goes to the administrator alone, since the explanation that reception reads only
 * says that it changed. Null when the terminal is in another state or when no answering address is
 * known.
 */
function changedAddressNote(presence: TerminalPresence): string | null {
  const address = changedAddressOf(presence);
  return (
    address &&
    `Ahora responde en ${address} y está guardado con ${presence.registeredIp}. En Configuración → Control de Acceso, edita el terminal y guarda la dirección nueva.`
  );
}

const subject = (presence: TerminalPresence) => capitalized(terminalLabel(presence));

/**
 * The article is part of the result, because callers write it straight after «desde»: «desde las
 * 14:05». A time that can't be formatted gives «hace un momento», without an article.
 */
export function sinceTimeText(instant: string): string {
  const time = formatTime(instant);
  return time ? `las ${time}` : 'hace un momento';
}

/**
 * Drops reported by the terminal itself are preferred to the changes counted for it. With 4
 * changes and 3 reported drops the sentence speaks of 3 cortes; with 0 drops, or none given, it
 * speaks of 4 changes. Without evidence it makes no claim about numbers.
 */
function evidenceSentence(evidence: FlapEvidence | undefined): string {
  if (!evidence) return 'La conexión se corta y vuelve.';
  const what = evidence.terminalReportedDrops
    ? `el terminal reportó ${evidence.terminalReportedDrops} cortes de su conexión`
    : `la conexión cambió de estado ${evidence.changes} veces`;
  return `En los últimos ${flapWindowMinutes(evidence.windowMs)} minutos ${what}.`;
}

/**
 * The order of the checks matters, because a terminal can be silent and flapping at once. Silence
 * goes first: then no entries arrive at all, whereas with an unstable link they may just be late.
 */
function onlineAdvice(presence: TerminalPresence): Advice {
  if (presence.eventsSilentSince)
    return {
      tone: 'warning',
      label: 'Terminal sin enviar entradas',
      titulo: 'El terminal no está enviando las entradas',
      explicacion: `${subject(presence)} responde, pero no ha enviado ningún aviso a esta computadora desde ${sinceTimeText(presence.eventsSilentSince)}. Las entradas no aparecen en pantalla.`,
      pasos: [
        'Pulsa «Revisar ahora».',
        'Si sigue igual, reinicia el terminal: desconecta su corriente, espera 10 segundos y vuelve a conectarla. Tarda como un minuto en arrancar.',
        'Si después de eso sigue sin enviarlas, avisa al administrador: puede ser el Firewall de Windows.',
      ],
    };
  // Leaves `ofrecerReinicio` at its default, so an unstable link is never offered the restart, not
  // even with a dedicated card.
  if (presence.flapping)
    return {
      tone: 'warning',
      label: 'Conexión inestable',
      titulo: 'La conexión con el terminal se corta y vuelve',
      explicacion: `${evidenceSentence(presence.flapEvidence)} Las entradas pueden tardar en aparecer y un socio nuevo podría no darse de alta a tiempo.`,
      pasos: [
        CABLE_STEP,
        'Avisa al administrador. Para él: si el terminal va conectado a esta computadora por un adaptador USB, conéctalo directo a un puerto de la parte de atrás, sin concentrador (hub), y revisa después en Configuración → Control de Acceso → Red de esta computadora que la tarjeta conserve su dirección.',
      ],
      mientrasTanto: TERMINAL_BUFFER_NOTE,
    };
  return {
    tone: 'ok',
    label: 'Terminal en línea',
    titulo: 'El terminal funciona bien',
    explicacion: `${subject(presence)} responde y envía las entradas a esta computadora.`,
  };
}

/**
 * Takes the place of the advice for the state, so the steps about cable and power don't appear.
 * The remedy is for the administrator only.
 */
const passwordAdvice = (presence: TerminalPresence): Advice => ({
  tone: 'error',
  label: 'Terminal con otra contraseña',
  titulo: 'El terminal rechaza la contraseña',
  explicacion: `${subject(presence)} está encendido y conectado, pero no acepta el usuario o la contraseña que tiene esta computadora. Mientras siga así, los socios nuevos no se pueden dar de alta en él.`,
  pasos: ['Esto no se arregla desde recepción: avisa al administrador.'],
  paraElAdministrador: PASSWORD_REFUSED.remedy,
});

/**
 * Typed as a `Record` over the states, so a new `PresenceState` does not compile until it has its
 * advice here. Each entry is a function because the texts quote the name, the card or the address
 * of the terminal at hand.
 */
const ADVICE: Record<PresenceState, (presence: TerminalPresence) => Advice> = {
  ONLINE: onlineAdvice,
  // `dedicatedNicAlias` decides both the steps and the button. That keeps the step «Pulsa
  // «Reiniciar la conexión»» from showing up without the button that it names; change the two
  // together.
  ABSENT: (presence) => ({
    tone: 'error',
    label: 'Terminal sin respuesta',
    titulo: 'El terminal no responde',
    explicacion: `Esta computadora no puede comunicarse con ${terminalLabel(presence)}. Mientras siga así, los socios nuevos no se pueden dar de alta en él y las entradas no aparecen en pantalla.`,
    pasos: [
      ...(presence.dedicatedNicAlias
        ? [
            'Pulsa «Reiniciar la conexión». Windows te pedirá permiso: acepta.',
            'Si sigue igual, desconecta de esta computadora el cable de red del terminal (si llega por un adaptador USB, desconecta el adaptador), espera 5 segundos y vuelve a conectarlo en el mismo lugar.',
          ]
        : [CABLE_STEP]),
      POWER_STEP,
      'Pulsa «Revisar ahora». Si sigue sin responder, avisa al administrador.',
    ],
    mientrasTanto: TERMINAL_BUFFER_NOTE,
    ofrecerReinicio: Boolean(presence.dedicatedNicAlias),
  }),
  // Two different cards are read here. `linkNicAlias` only adds a name to the explanation, while
  // `dedicatedNicAlias` chooses the steps and allows the restart, so one can be present without
  // the other.
  LINK_DOWN: (presence) => ({
    tone: 'error',
    label: 'Terminal sin cable',
    titulo: 'El cable del terminal está desconectado',
    explicacion: `Esta computadora no detecta el cable de red que va a ${terminalLabel(presence)}${presence.linkNicAlias ? ` (tarjeta ${presence.linkNicAlias})` : ''}.`,
    pasos: [
      ...(presence.dedicatedNicAlias
        ? [
            'Revisa que el cable de red esté bien conectado en los dos extremos: en el terminal y en esta computadora (o en su adaptador USB, si lo usa).',
            'Desconecta de esta computadora el cable del terminal (o su adaptador USB), espera 5 segundos y vuelve a conectarlo en el mismo lugar.',
          ]
        : [CABLE_STEP]),
      'Mira la pantalla del terminal: si está apagada, revisa su corriente.',
      'Pulsa «Revisar ahora». Si sigue igual, avisa al administrador.',
    ],
    mientrasTanto: TERMINAL_BUFFER_NOTE,
    ofrecerReinicio: Boolean(presence.dedicatedNicAlias),
  }),
  // No restart is offered, since the application is already trying to repair this by itself;
  // reception is asked to wait and check again.
  NO_IP: (presence) => ({
    tone: 'error',
    label: 'Terminal sin dirección',
    titulo: 'El terminal perdió su dirección de red',
    explicacion: `${subject(presence)} está conectado pero no tiene dirección de red. La aplicación intenta corregirlo sola.`,
    pasos: ['Espera un par de minutos y pulsa «Revisar ahora».', TERMINAL_ADMIN_HINT],
    mientrasTanto: TERMINAL_BUFFER_NOTE,
  }),
  IP_CHANGED: (presence) => ({
    tone: 'error',
    label: 'Terminal cambió de dirección',
    titulo: 'El terminal cambió de dirección de red',
    explicacion: `${subject(presence)} respondió en otra dirección de red.`,
    pasos: ['Pulsa «Revisar ahora» en un minuto.', TERMINAL_ADMIN_HINT],
    mientrasTanto: TERMINAL_BUFFER_NOTE,
    paraElAdministrador: changedAddressNote(presence),
  }),
  // Has no `mientrasTanto`, so the dialog makes no promise here about entries being kept. With a
  // moved adapter `guiaDelTerminal` replaces these steps.
  OFF_SUBNET: (presence) => ({
    tone: 'error',
    label: 'Terminal en otra red',
    titulo: 'El terminal quedó en otra red',
    explicacion: `${subject(presence)} responde, pero en una red que esta computadora no alcanza.`,
    pasos: ADMINISTRATOR_STEPS,
  }),
  NOT_ACTIVATED: (presence) => ({
    tone: 'error',
    label: 'Terminal sin activar',
    titulo: 'El terminal necesita activarse',
    explicacion: `${subject(presence)} es nuevo o se restableció de fábrica.`,
    pasos: ADMINISTRATOR_STEPS,
    paraElAdministrador:
      'Actívalo en su propia pantalla, donde se le pone una contraseña. Después edita el terminal en Configuración → Control de Acceso y escríbela.',
  }),
};

/**
 * Used when there is no presence at all. It has no steps and no restart, so nobody is sent to the
 * cable before a first result is in.
 */
const CHECKING: Advice = {
  tone: 'checking',
  label: 'Revisando terminal…',
  titulo: 'Revisando el terminal',
  explicacion: 'La aplicación está comprobando la conexión con el terminal.',
};

/**
 * A refused password goes before whatever state was reported. ABSENT with `credentialsRefused`
 * therefore speaks of the password and not of a terminal that doesn't answer.
 */
const adviceFor = (presence: TerminalPresence) =>
  presence.credentialsRefused ? passwordAdvice(presence) : ADVICE[presence.state](presence);

/** Without what a moved adapter adds. Screens use `guiaDelTerminal`. */
export const guiaPorEstado = (presence?: TerminalPresence): TerminalGuide => ({
  deviceId: presence?.deviceId ?? null,
  pasos: [],
  mientrasTanto: null,
  ofrecerReinicio: false,
  paraElAdministrador: null,
  ...(presence ? adviceFor(presence) : CHECKING),
});

/** The troubles that a moved or slower adapter can cause. */
const isTerminalDegraded = ({ state, credentialsRefused, flapping, eventsSilentSince }: TerminalPresence): boolean =>
  state === 'ONLINE'
    ? flapping && !eventsSilentSince
    : ['ABSENT', 'LINK_DOWN', 'OFF_SUBNET'].includes(state) && !credentialsRefused;

/**
 * Starts from the guide for the state and adds what a moved adapter changes. The administrator
 * gets a note in each case; reception gets a notice if all is well, a first step if the adapter
 * may be the cause, and otherwise nothing new.
 */
export function guiaDelTerminal(presence?: TerminalPresence): TerminalGuide {
  const base = guiaPorEstado(presence);
  const change = presence?.topologyChange;
  // Also covers a missing presence: a change can only come from one, which is why `presence` is
  // read without `?.` from here on.
  if (!change) return base;
  // Answering is not the same as being well. An unstable or silent terminal is ONLINE, so
  // `responde` is true for it while `sano` is false.
  const responde = presence.state === 'ONLINE';
  const sano = base.tone === 'ok';
  // The note for the state comes first, for example the changed address, and then the one about
  // the adapter. `filter(Boolean)` drops a null note, so no stray space is left at the start.
  const notes = [base.paraElAdministrador, textoDelCambioDeCamino(change, { responde, sano })];
  const guide = { ...base, paraElAdministrador: notes.filter(Boolean).join(' ') };
  // Nothing needs repair, so the notice is added to the explanation and the list of steps stays
  // empty.
  if (sano) return { ...guide, explicacion: `${base.explicacion} ${avisoDelCambioDeCamino(change)}` };
  // For a refused password, a missing address or a silent terminal, moving the adapter back is not
  // put forward as the repair. The usual steps remain.
  if (!isTerminalDegraded(presence)) return guide;
  // Putting the adapter back is something that reception can do, so the step that says otherwise goes.
  const laterSteps = presence.state === 'OFF_SUBNET' ? [TERMINAL_ADMIN_HINT] : base.pasos;
  // The adapter goes first and the usual steps follow, in a new array so that a shared list is not
  // altered.
  return { ...guide, pasos: [pasoDelCambioDeCamino(change, responde), ...laterSteps] };
}
