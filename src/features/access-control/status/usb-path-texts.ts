/** What to tell people when the terminal's USB network adapter is no longer connected the way it worked well. */
import type { UsbPathChange } from '@main/bridge/types/terminal-status.types';

/**
 * Without the length check an empty list would count as a speed change, since `every` is true of
 * it.
 */
const isSpeedOnlyChange = ({ kinds }: UsbPathChange): boolean =>
  kinds.length > 0 && kinds.every((kind) => kind === 'speed');

/**
 * Picks the one wording that the title, the warning, the help step and the administrator's note
 * share, so they can't contradict each other. Another adapter outweighs everything else; speed
 * counts only when alone. So ['adapter', 'speed'] gives 'adapter', ['speed', 'port'] gives 'port',
 * and a hub change or an empty list also ends as 'port'.
 */
function wordingOf(change: UsbPathChange): 'adapter' | 'speed' | 'port' {
  if (change.kinds.includes('adapter')) return 'adapter';
  return isSpeedOnlyChange(change) ? 'speed' : 'port';
}

/** Windows took the adapter for a new network card, which lacks the address that reaches the terminal. */
const isNewCard = ({ nicAlias, readByModel }: UsbPathChange, responde: boolean): boolean =>
  Boolean(nicAlias && readByModel && !responde);

/**
 * The keys are the results of wordingOf, here and in WARNINGS; a new wording needs an entry in
 * both and a case in the two switches below.
 */
const TITLES = { adapter: 'Otro adaptador de red', speed: 'Conexión USB más lenta', port: 'Cambió de puerto USB' };

export const topologyChangeTitle = (change: UsbPathChange): string => TITLES[wordingOf(change)];

const WARNINGS = {
  adapter: 'Su adaptador de red no es el de siempre: si la conexión empieza a fallar, es lo primero que hay que mirar.',
  speed: 'Su adaptador de red va más lento que de costumbre: si la conexión empieza a fallar, avisa al administrador.',
  port: 'Su adaptador de red está conectado en otro puerto USB que el de siempre: si la conexión empieza a fallar, es lo primero que hay que mirar.',
};

/** One line for a terminal that still works. */
export const avisoDelCambioDeCamino = (change: UsbPathChange): string => WARNINGS[wordingOf(change)];

/**
 * Returns a fragment that goes right behind "funcionaba bien", hence the leading space and no full
 * stop. A hub that was only removed adds no words; one added and one removed reads as passing
 * through other hubs.
 */
function hubWords({ kinds }: UsbPathChange): string {
  if (!kinds.includes('hub-added')) return '';
  return kinds.includes('hub-removed')
    ? ' y pasa por otros concentradores (hubs)'
    : ' y ahora pasa por un concentrador (hub)';
}

/** The first step of the help for a terminal that fails. */
export function pasoDelCambioDeCamino(change: UsbPathChange, responde: boolean): string {
  // True only if the card's alias changed, the adapter was read by its model and the terminal
  // doesn't answer. The adapter wording below has no use for it.
  const newCard = isNewCard(change, responde);
  switch (wordingOf(change)) {
    case 'adapter':
      return 'El adaptador de red que conecta esta computadora con el terminal no es el mismo con el que funcionaba bien. Si alguien lo cambió, avisa al administrador.';
    case 'speed':
      // The two texts give opposite advice: a new card calls for unplugging and plugging in again
      // at the same port, while a merely slower adapter should stay where it is.
      return newCard
        ? 'El adaptador de red del terminal sigue en su lugar, pero la computadora lo está usando más lento y lo tomó como una tarjeta nueva, sin la dirección del terminal. Desconéctalo de la computadora, espera 5 segundos y vuelve a conectarlo en el MISMO puerto; si sigue igual, avisa al administrador.'
        : 'El adaptador de red del terminal sigue en su lugar, pero la computadora lo está usando más lento que cuando funcionaba bien; suele ser el cable o el puerto. No lo muevas y avisa al administrador.';
    case 'port': {
      // Starts with a space because it is joined directly after a full stop; when empty, it leaves
      // no double space.
      const result = newCard ? ' Por eso Windows lo tomó como una tarjeta nueva, sin la dirección del terminal.' : '';
      return `El adaptador de red del terminal está conectado en otro puerto USB de esta computadora que cuando funcionaba bien${hubWords(change)}.${result} Si sabes en qué puerto estaba, regrésalo exactamente a ese y espera un minuto; si no lo sabes, no lo muevas y avisa al administrador.`;
    }
  }
}

/**
 * Says how the card's name changed, or gives null when there is nothing to add; the caller drops
 * the null.
 */
function nameSentence(change: UsbPathChange, responde: boolean): string | null {
  if (!change.nicAlias) return null;
  const { before, after } = change.nicAlias;
  // If the terminal answers, or the adapter wasn't read by its model, the new name is stated as a
  // plain fact, without claiming that the address was lost.
  if (!isNewCard(change, responde)) return `La tarjeta ahora es «${after}» (antes «${before}»).`;
  // The advice for a slower adapter names the new card itself.
  if (wordingOf(change) === 'speed') return null;
  return `Windows lo tomó como una tarjeta nueva («${after}»; antes «${before}»), sin la dirección fija del terminal.`;
}

/**
 * Unlike nameSentence, this gives a sentence for each wording. For another adapter the text
 * depends on whether the terminal answers; for speed and port, on whether Windows made a new card
 * of it.
 */
function adviceSentence(change: UsbPathChange, responde: boolean): string {
  const newCard = isNewCard(change, responde);
  switch (wordingOf(change)) {
    case 'adapter':
      return responde
        ? 'Es otro adaptador, y el terminal ya responde por él.'
        : 'Es otro adaptador: revisa en Configuración → Control de Acceso → Red de esta computadora que su tarjeta tenga la dirección del terminal.';
    case 'speed':
      // A new card implies a nicAlias, but the type checker can't see that through isNewCard's
      // boolean, hence the optional access.
      return newCard
        ? `Sigue en el mismo lugar pero va más lento, y al cambiar de velocidad Windows lo tomó como una tarjeta nueva («${change.nicAlias?.after}»), sin la dirección del terminal: desconéctalo y vuelve a conectarlo en el MISMO puerto (suele volver a su velocidad y a su tarjeta de siempre); si sigue igual, dale a la tarjeta nueva la dirección del terminal.`
        : 'Sigue en el mismo lugar pero va más lento: suele ser el cable o el puerto.';
    case 'port':
      return `Si sabes en qué puerto estaba, regrésalo exactamente a ese; si no, no lo muevas.${newCard ? ' En su puerto de siempre recupera la dirección.' : ''}`;
  }
}

/** The note for the administrator. `responde`: the terminal answers now. `sano`: it also has no other trouble. */
export function textoDelCambioDeCamino(change: UsbPathChange, { responde = false, sano = false } = {}): string {
  // The order matters to the reader: what changed, the card's name, what to do, and what happens
  // by itself. Sentences that don't apply are null or false, and the filter removes them before
  // joining, so no stray spaces remain.
  return [
    `El adaptador funcionaba bien conectado así: ${change.before}. Ahora: ${change.after}.`,
    nameSentence(change, responde),
    adviceSentence(change, responde),
    // The supervisor never adopts a path that it found by the adapter's model.
    sano && !change.readByModel && 'Si sigue funcionando bien, en media hora se toma como su nuevo lugar.',
  ]
    .filter(Boolean)
    .join(' ');
}
