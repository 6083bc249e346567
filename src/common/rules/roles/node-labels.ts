/** The names of the access tree's nodes, for users. */
import { parentKeyOf } from '../../access/access-index';
import { accessIndex } from '../../access/access-tree';

/** The key itself when the tree lacks it. */
export const nodeLabel = (key: string): string => accessIndex.nodes.get(key)?.def.label ?? key;

/** From the module down: "Gestión Financiera › Corte de Caja". */
export function labelPath(key: string): string {
  const parent = accessIndex.nodes.has(key) ? parentKeyOf(key) : null;
  return parent === null ? nodeLabel(key) : `${labelPath(parent)} › ${nodeLabel(key)}`;
}
