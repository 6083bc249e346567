/** Asks to which of this computer's ports the terminal's cable leads, where the adapters alone don't tell. */
import { useId } from 'react';
import { isLinkLocalIpv4 } from '@/common/text/ipv4';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import type { TerminalPortState } from './terminal-port-state';

interface TerminalPortPickerProps {
  port: TerminalPortState;
  disabled: boolean;
  /**
   * Gets the adapter's name, the same key by which `terminalPortState` looks up its `chosenAlias`
   * among the free adapters.
   */
  onPick: (alias: string) => void;
}

export function TerminalPortPicker({ port, disabled, onPick }: TerminalPortPickerProps) {
  const id = useId();
  // `choices` is empty when `terminalPortState` is certain of the port, so there is nothing to
  // ask. The check of the state must come first: only 'needs-ip' has `choices`.
  if (port.state !== 'needs-ip' || port.choices.length === 0) return null;
  // Before a choice `nic` is null, and the value '' leaves every option unmarked while the group
  // stays controlled. An address that Windows gave itself (169.254.x.x) is left out of the
  // description; the filter drops such gaps before joining, so no stray "·" remains.
  return (
    <div className="flex flex-col gap-1.5">
      <p id={id} className="text-sm font-medium">
        ¿A qué puerto de esta computadora llega el cable del terminal?
      </p>
      <RadioGroup
        aria-labelledby={id}
        value={port.nic?.interfaceAlias ?? ''}
        onValueChange={onPick}
        disabled={disabled}
        className="gap-1.5"
      >
        {port.choices.map(({ interfaceAlias, description, ipAddress, hadGateway }) => (
          <RadioItem
            key={interfaceAlias}
            card
            value={interfaceAlias}
            description={[
              description,
              !isLinkLocalIpv4(ipAddress) && ipAddress,
              hadGateway && 'por aquí llegaba el internet',
            ]
              .filter(Boolean)
              .join(' · ')}
            className="py-2"
          >
            <span className="font-medium">{interfaceAlias}</span>
          </RadioItem>
        ))}
      </RadioGroup>
    </div>
  );
}
