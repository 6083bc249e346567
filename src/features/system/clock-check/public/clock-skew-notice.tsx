/** Says at the top of every page that this computer's clock or date is wrong. */
import { X } from 'lucide-react';
import { useState } from 'react';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { isDesktopApp } from '@/common/desktop-app';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Alert } from '@/common/ui/feedback/alert';
import { clockSkewNotice, wrongDateNotice } from '../clock-notice-texts';
import type { ClockMeasurement } from '../measure-clock-skew';
import { useClockCheck } from '../use-clock-check';

/** So much further off, a notice that was closed shows again. */
const WORSE_BY_MS = 60_000;

export const ClockSkewNotice = () => <MeasuredClockNotice {...useClockCheck()} />;

export function MeasuredClockNotice({ desfaseMs, certificadoFueraDeFecha }: ClockMeasurement) {
  const now = useClockTick(60_000);
  const [dismissedSkew, setDismissedSkew] = useState<number | null>(null);
  const [isDateDismissed, setDateDismissed] = useState(false);
  const skewNotice = clockSkewNotice(desfaseMs, !isDesktopApp());

  // What was put right and goes wrong again is news.
  if (dismissedSkew !== null && !skewNotice) setDismissedSkew(null);
  if (isDateDismissed && !certificadoFueraDeFecha) setDateDismissed(false);

  const notice = certificadoFueraDeFecha ? wrongDateNotice(now) : skewNotice;
  const isDismissed = certificadoFueraDeFecha
    ? isDateDismissed
    : dismissedSkew !== null && Math.abs(desfaseMs! - dismissedSkew) < WORSE_BY_MS;
  if (!notice || isDismissed) return null;
  return (
    <Alert
      kind="warning"
      title={notice.titulo}
      action={
        <IconButton
          label="Cerrar aviso"
          icon={<X aria-hidden />}
          onClick={() => (certificadoFueraDeFecha ? setDateDismissed(true) : setDismissedSkew(desfaseMs))}
        />
      }
    >
      {notice.detalle}
    </Alert>
  );
}
