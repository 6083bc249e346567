/** The music that members ask for. */
import { action, area, tab } from '../define-node';

/**
 * Declares the song request area as one flat list, where dotted keys express the nesting. The area
 * itself lists no permission, because each tab brings its own read permission. The four tabs are
 * each followed by one action whose key extends the tab's key and which asks for the update
 * permission of the same resource: 'jukebox.queue' lists jukebox_queue:read and
 * 'jukebox.queue.resolve' lists jukebox_queue:update. The help texts repeat the endpoint and the
 * permission in prose, so a change to a permission list has to be made in the help as well.
 */
export const jukebox = [
  area('jukebox', 'Rockola', [], {
    route: '/jukebox',
    help: 'La música que piden los socios. Cada pestaña pide su propio permiso.',
  }),
  tab('jukebox.queue', 'Cola', ['jukebox_queue:read']),
  action('jukebox.queue.resolve', '«Ya sonó» y «Saltar»', ['jukebox_queue:update'], {
    help: 'Marca la canción que ya sonó o la salta. Necesita internet (POST /gym-jukebox/queue/resolve) y pide jukebox_queue:update.',
  }),
  tab('jukebox.requests', 'Propuestas y rondas', ['jukebox_requests:read']),
  action('jukebox.requests.review', 'Aprobar, rechazar, quitar o unir propuestas', ['jukebox_requests:update'], {
    help: 'Decide qué canciones propuestas entran a la ronda. Necesita internet (POST /gym-jukebox/requests/review) y pide jukebox_requests:update.',
  }),
  tab('jukebox.official_list', 'Lista oficial', ['jukebox_official_list:read']),
  action('jukebox.official_list.edit', 'Editar la lista oficial', ['jukebox_official_list:update'], {
    help: 'Elige las canciones que el gimnasio pone por su cuenta. Necesita internet (POST /gym-jukebox/official-list/set) y pide jukebox_official_list:update.',
  }),
  tab('jukebox.settings', 'Ajustes', ['jukebox_settings:read']),
  action('jukebox.settings.edit', 'Activar o pausar la Rockola', ['jukebox_settings:update'], {
    help: 'Enciende o apaga las peticiones de los socios. Necesita internet (POST /gym-jukebox/settings) y pide jukebox_settings:update.',
  }),
];
