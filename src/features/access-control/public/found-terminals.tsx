/** The terminals that a search found, each with the button that picks it. */
import { ScanFace } from 'lucide-react';
import { Button } from '@/common/ui/controls/button';

interface FoundTerminalsProps {
  addresses: readonly string[];
  pickLabel: string;
  disabled?: boolean;
  /**
   * Gets the address exactly as it stands in `addresses`. That address is also the row's key, so
   * the list must not hold it twice.
   */
  onPick: (address: string) => void;
}

/**
 * `disabled` blocks the buttons of all rows together. They share the text `pickLabel`, so each
 * carries its address as description to be told apart by a screen reader. An empty list renders
 * nothing, not even a message.
 */
export function FoundTerminals({ addresses, pickLabel, disabled, onPick }: FoundTerminalsProps) {
  if (addresses.length === 0) return null;
  return (
    <ul aria-label="Terminales encontrados" className="flex flex-col gap-2">
      {addresses.map((address) => (
        <li key={address} className="flex items-center gap-3 rounded-control border border-line px-3 py-2">
          <ScanFace aria-hidden className="size-5 text-secondary" />
          <div className="min-w-0 flex-1">
            <p className="font-medium">Terminal Hikvision</p>
            <p className="text-sm text-secondary tabular-nums">{address}</p>
          </div>
          <Button size="small" aria-description={address} disabled={disabled} onClick={() => onPick(address)}>
            {pickLabel}
          </Button>
        </li>
      ))}
    </ul>
  );
}
