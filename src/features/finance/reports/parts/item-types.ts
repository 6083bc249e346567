/** What a sale line can be, with the names and the colour that every report gives it. */
import type { ChartColor } from '@/common/ui/charts/chart-colors';
import type { CartItemType } from '@main/powersync/tables/enums';

interface ItemTypeStyle {
  /** Of one line. */
  label: string;
  /** Of all of them together. */
  plural: string;
  color: ChartColor;
}

export const ITEM_TYPE_STYLES: Readonly<Record<CartItemType, ItemTypeStyle>> = {
  MEMBERSHIP: { label: 'Membresía', plural: 'Membresías', color: 'chart-1' },
  PRODUCT: { label: 'Producto', plural: 'Productos', color: 'chart-2' },
  SERVICE: { label: 'Servicio', plural: 'Servicios', color: 'help' },
  LOCKER_RENTAL: { label: 'Renta Casillero', plural: 'Renta de Casilleros', color: 'warning' },
  INSCRIPTION: { label: 'Inscripción', plural: 'Inscripciones', color: 'chart-3' },
  MAINTENANCE: { label: 'Mantenimiento', plural: 'Mantenimiento', color: 'neutral' },
  CLASS_ENROLLMENT: { label: 'Inscripción Clase', plural: 'Inscripción a Clases', color: 'success' },
  APPOINTMENT: { label: 'Cita', plural: 'Citas', color: 'info' },
  VISIT: { label: 'Visita', plural: 'Visitas', color: 'chart-4' },
  TOPUP: { label: 'Recarga celular', plural: 'Recargas', color: 'chart-5' },
};

/** Undefined for a type that only a newer server knows. */
export const styleOfType = (type: string): ItemTypeStyle | undefined => ITEM_TYPE_STYLES[type as CartItemType];
