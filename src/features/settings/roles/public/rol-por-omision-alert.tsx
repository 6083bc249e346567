/** Tells, on a form that creates staff accounts, why this user can only link existing ones. */
import { Alert } from '@/common/ui/feedback/alert';
import type { RolPorOmision } from './default-role';

export function RolPorOmisionAlert({ omision: { cargando, puedeAsignar, motivo } }: { omision: RolPorOmision }) {
  if (cargando || puedeAsignar || !motivo) return null;
  return (
    <Alert kind="warning" title="No puedes crear la cuenta aquí">
      <p>{motivo}</p>
      <p>Sí puedes vincular a alguien que ya tenga cuenta y rol: escribe su correo.</p>
    </Alert>
  );
}
