/** The values of the dialog that adds or edits a terminal. */
import { z } from 'zod';
import { isValidIpv4 } from '@/common/text/ipv4';
import type { DeviceWithBranch } from '@main/bridge/types/terminals.types';

const DEFAULT_PORT = 80;

/** The whole number that the entry starts with; without one, or with 0, the usual port. */
export const portOf = (entry: string): number => Number.parseInt(entry, 10) || DEFAULT_PORT;

const required = (message: string) => z.string().trim().min(1, message);

export const editDeviceSchema = z.object({
  name: required('El nombre es requerido'),
  branchId: required('La sucursal es requerida'),
  deviceType: z.string(),
  model: z.string().trim(),
  ipAddress: required('La dirección IP es requerida').refine(isValidIpv4, 'Formato de IP inválido'),
  port: z
    .string()
    .transform(portOf)
    .refine((port) => port >= 1 && port <= 65535, 'El puerto debe estar entre 1 y 65535'),
  username: required('El usuario es requerido'),
  /** Empty keeps the stored one, which never reaches the window. */
  password: z.string(),
});

export const addDeviceSchema = editDeviceSchema.extend({
  password: z.string().refine((password) => password.trim() !== '', 'La contraseña es requerida'),
});

export const deviceFormOf = (device: DeviceWithBranch | undefined): z.input<typeof editDeviceSchema> => ({
  name: device?.name ?? '',
  branchId: device?.branchId ?? '',
  deviceType: device?.deviceType ?? 'HIKVISION',
  model: device ? (device.model ?? '') : 'DS-K1T342MFWX',
  ipAddress: device?.ipAddress ?? '',
  port: String(device?.port ?? DEFAULT_PORT),
  username: device?.username ?? '',
  password: '',
});
