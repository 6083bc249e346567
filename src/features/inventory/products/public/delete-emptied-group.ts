/** A group must not outlive its last variant: nobody could find it again. */
import { leerGrupoDeVariantes } from './variant-groups';
import { productVariantGroupsLocalService } from './variant-groups-local-service';

/** True when it was deleted. A group that can't be read stays. */
export async function eliminarGrupoVacio(groupId: string): Promise<boolean> {
  try {
    const { grupo, variantes } = await leerGrupoDeVariantes(groupId);
    if (!grupo || variantes.length > 0) return false;
    return (await productVariantGroupsLocalService.eliminarGrupo(groupId)).success;
  } catch {
    return false;
  }
}
