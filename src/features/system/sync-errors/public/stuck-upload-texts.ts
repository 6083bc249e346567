/** What the user is told when the oldest local change doesn't reach the server. */
import { formatComputerTime } from '@/common/days/computer-time';
import type { StuckUpload } from '@main/bridge/types/db.types';
import { nounOf } from '../describe-dead-letter';

export const stuckUploadTitle = ({ tableName, since }: StuckUpload): string =>
  `No se puede enviar ${nounOf(tableName)} del ${formatComputerTime(since)}, ni lo que se hizo después`;

export const stuckUploadReason = ({ statusCode }: StuckUpload): string =>
  `${statusCode === null ? 'El servidor no responde' : `El servidor responde con el error ${statusCode}`}. Se sigue intentando; mientras tanto no llegan los cambios de las demás cajas.`;
