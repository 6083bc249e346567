/** Whether members see the jukebox: the read, the change, and their words. */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { type ActionOptions, useAction } from '@/common/async/use-action';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { refreshUnwatched } from '@/common/query-keys';
import { jukeboxClient } from '../client/jukebox-client';
import { describeJukeboxError, type JukeboxError, jukeboxRetry } from '../client/jukebox-errors';
import { jukeboxQueryKeys } from '../client/jukebox-queries';
import type { JukeboxSettings } from '../client/jukebox-records';
import type { OperationResult } from '../client/operation-ids';
import { dateTimeText, withFinalPeriod } from '../songs/jukebox-texts';

/**
 * Taken from the client's own return type, so what the mutation writes into the cache has the
 * shape that the query reads from it.
 */
type SettingsAnswer = Awaited<ReturnType<typeof jukeboxClient.getSettings>>;

/** Read anew whenever the user comes back to the window: another computer may have paused the jukebox meanwhile. */
export function useJukeboxSettings(enabled = true) {
  const query = useQuery({
    queryKey: jukeboxQueryKeys.settings,
    queryFn: jukeboxClient.getSettings,
    staleTime: 0,
    refetchOnMount: 'always',
    refetchOnWindowFocus: 'always',
    retry: jukeboxRetry,
    enabled,
  });
  // The effect depends on this function and not on the query result, which changes with each
  // update and would add and remove the listener each time.
  const { refetch } = query;
  // With cancelRefetch off, a focus that comes while a read is under way joins that read instead
  // of starting another, since the query's own focus handling may fire at the same moment.
  useEffect(() => {
    // The query cache only notices a window that was hidden, not one that stood behind another.
    const onFocus = () => void refetch({ cancelRefetch: false });
    if (enabled) window.addEventListener('focus', onFocus);
    return () => window.removeEventListener('focus', onFocus);
  }, [enabled, refetch]);
  return query;
}

type ActivationResult = OperationResult<{ data: { settings: JukeboxSettings } }>;

/** Sends the state to have, so repeating it is safe. Never rejects. */
export function useSetJukeboxActive(options: ActionOptions<boolean, ActivationResult>) {
  const cache = useQueryClient();
  const queryKey = jukeboxQueryKeys.settings;
  return useAction(async (active: boolean): Promise<ActivationResult> => {
    try {
      const value = await jukeboxClient.setSettings({ active });
      // An older read that is still under way would undo what the server has just answered.
      await cache.cancelQueries({ queryKey });
      // The two answers are nested differently: the change returns data.settings, the read returns
      // the settings directly under data. They are rewrapped so that readers of the cache see one
      // shape.
      cache.setQueryData<SettingsAnswer>(queryKey, { data: value.data.settings });
      return { ok: true, value };
    } catch (error) {
      // A failed change may still have been applied, so the cached settings can be out of date.
      // The refresh is not awaited, which lets the error reach the user at once.
      void refreshUnwatched(cache, queryKey);
      return { ok: false, error: describeJukeboxError(error) };
    }
  }, options);
}

export type SettingsViewState =
  | { kind: 'cargando' | 'apagada' | 'sin-ruta' }
  | { kind: 'listo'; settings: JukeboxSettings }
  | { kind: 'error'; message: string };

export function settingsViewState(query: { data?: SettingsAnswer | undefined; error: unknown }): SettingsViewState {
  // Data wins over an error: when a later read fails, the settings already on screen stay there
  // instead of giving way to a message.
  if (query.data) return { kind: 'listo', settings: query.data.data };
  // Neither data nor error means that the first read has not ended.
  if (!query.error) return { kind: 'cargando' };
  // The order matters: a jukebox that is not enabled is told apart first, so it is not taken for a
  // missing route even if its status is 404.
  const { kind, code, status, message } = describeJukeboxError(query.error);
  if (kind === 'not_enabled') return { kind: 'apagada' };
  return code === 'nubo_route_missing' || status === 404 ? { kind: 'sin-ruta' } : { kind: 'error', message };
}

/** Since when it is so, and who changed it. */
export function activationSinceText(settings: JukeboxSettings, zone: string): string {
  const { active, activatedAt, changedAt, changedBy } = settings;
  // A paused jukebox without a change date has never been switched by anyone, so there is no date
  // or name to tell.
  if (!active && changedAt === null) return 'Nadie la ha activado todavía: nace pausada cuando Nubo la enciende.';
  // An active jukebox is dated by its activation and a paused one by its latest change. An active
  // one changed by Ana reads "Activa desde el …" followed by "La activó Ana."
  const [since, word, verb] = active ? [activatedAt, 'Activa', 'activó'] : [changedAt, 'Pausada', 'pausó'];
  const name = changedAt !== null && changedBy?.name.trim();
  // Each sentence stands alone. A date that is missing or cannot be read drops the first, a
  // missing or blank name drops the second, and with neither the result is empty.
  return [
    since !== null &&
      leerMarcaDeTiempo(since) !== null &&
      withFinalPeriod(`${word} desde el ${dateTimeText(since, zone)}`),
    name && `La ${verb} ${name}.`,
  ]
    .filter(Boolean)
    .join(' ');
}

export const activationDialogText = (activate: boolean) =>
  activate
    ? {
        titulo: '¿Activar la Rockola?',
        texto:
          'Tus socios verán la Rockola la próxima vez que abran la pestaña Gimnasio de la app y podrán proponer canciones. Alguien tendrá que revisarlas en «Por revisar».',
        accion: 'Activar',
      }
    : {
        titulo: '¿Pausar la Rockola?',
        texto:
          'Tus socios dejarán de ver la Rockola en la app. La ronda de esta semana sigue; si el domingo sigue pausada, se revela sin avisos. Los pedidos que ya hicieron caducan solos en 2 horas. Recepción puede seguir revisando.',
        accion: 'Pausar',
      };

export const activationResultText = (active: boolean): string =>
  active ? 'La Rockola quedó activa: tus socios ya la ven.' : 'La Rockola quedó pausada: tus socios ya no la ven.';

/**
 * Offline failures keep their own message. For other failures that may have been applied, the text
 * admits the doubt and invites another try, which is harmless because the request names the wanted
 * state instead of flipping it.
 */
export const activationFailureText = ({ kind, mayHaveApplied, message }: JukeboxError, activate: boolean): string =>
  kind !== 'offline' && mayHaveApplied
    ? `No pudimos confirmar si la Rockola quedó ${activate ? 'activa' : 'pausada'}. Vuelve a intentarlo: es seguro, no se repite.`
    : message;
