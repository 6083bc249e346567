/** Changes of the loyalty programme, which the server confirms. */
import { useQueryClient } from '@tanstack/react-query';
import type { LoyaltySettings } from '@/common/rules/loyalty/loyalty-settings';
import { useServerAction } from '@/common/server/use-server-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { okResult } from '@main/bridge/envelope';
import { loyaltyConfigService, SETTINGS_NOT_SAVED } from './loyalty-config-service';
import type { LoyaltyTierInput } from './loyalty-tier-form';
import { loyaltySettingsKey } from './public/use-loyalty-config';

/**
 * Only this change passes a key on to the service: an update or a deletion names its level by id,
 * so repeating it cannot touch a second level.
 */
export const useCreateLoyaltyConfig = () =>
  useServerAction({
    send: (body: LoyaltyTierInput, key) => loyaltyConfigService.create(body, key),
    // Nothing in a level is unique: under a new key, pressing again after a lost answer would create it twice.
    key: 'kept',
    failure: 'Error al crear configuración de lealtad',
    mayHaveHappened: 'el nivel sí se haya creado',
    onSuccess: () => toast.success('Configuración de lealtad creada exitosamente'),
  });

/**
 * `send` takes one input, with the key as its second parameter, so the id and the body travel
 * together in one object.
 */
export const useUpdateLoyaltyConfig = () =>
  useServerAction({
    send: ({ id, body }: { id: string; body: LoyaltyTierInput }) => loyaltyConfigService.update(id, body),
    failure: 'Error al actualizar configuración de lealtad',
    onSuccess: () => toast.success('Configuración de lealtad actualizada exitosamente'),
  });

export const useDeleteLoyaltyConfig = () =>
  useServerAction({
    send: (id: string) => loyaltyConfigService.delete(id),
    failure: 'Error al eliminar configuración de lealtad',
    mayHaveHappened: 'el nivel sí se haya eliminado',
    onSuccess: () => toast.success('Configuración de lealtad eliminada exitosamente'),
  });

/** The answer shows at once, before the sync brings the row. */
export function useSaveLoyaltySettings() {
  const cache = useQueryClient();
  // The gym's id is part of the cache key, so the answer lands in the settings of the gym that is
  // open.
  const { gymId } = useGymContext();
  return useServerAction({
    send: (change: Partial<LoyaltySettings>) => loyaltyConfigService.updateSettings(change),
    blockOffline: false,
    failure: SETTINGS_NOT_SAVED,
    // `setQueryData` replaces the entry and merges nothing. Though the change may hold a single
    // field, the answer must therefore be the complete settings. They go in as a list of one row
    // inside an ok envelope, the shape that readers of this key have to expect.
    onSuccess: (settings) => cache.setQueryData(loyaltySettingsKey(gymId), okResult([settings])),
  });
}
