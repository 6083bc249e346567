# The network repairs that need administrator rights. main/services/elevation starts it for one action at a time and
# reads the answer from the result file. An administrator who starts it by hand gives no result file and reads the
# answer on the console.
#
# Keep the byte-order mark of this file: without it Windows PowerShell 5.1 misreads the accents.
# Addresses are set with netsh because, unlike the cmdlets, it also changes an adapter whose cable is out.
param(
  [Parameter(Mandatory = $true, Position = 0)]
  [ValidateSet('add-temp-ip', 'remove-temp-ip', 'repair-firewall', 'restore-dhcp', 'set-static-ip', 'set-nic-power', 'restart-nic')]
  [string]$Action,
  [string]$ResultFile,
  [string]$InterfaceAlias,
  [string]$Ip,
  [string]$Mask,
  [string]$Mode,
  [switch]$RestoreDhcp
)

$ErrorActionPreference = 'Stop'

$TempMask = '255.255.255.0'
$AddressWaitSeconds = 10
$LinkWaitSeconds = 20

$result = @{ ok = $false; message = ''; wasDhcp = $false; removed = @() }

# By exact name: the cmdlets' own -Name takes wildcards.
function Get-TargetAdapter {
  $adapter = Get-NetAdapter | Where-Object { $_.Name -eq $InterfaceAlias } | Select-Object -First 1
  if (-not $adapter) { throw "No se encontró la tarjeta de red '$InterfaceAlias'." }
  return $adapter
}

# The registry holds an adapter's settings whether or not its link is up.
function Get-StoredSettings($Adapter) {
  $key = 'HKLM:\SYSTEM\CurrentControlSet\Services\Tcpip\Parameters\Interfaces\' + $Adapter.InterfaceGuid
  return Get-ItemProperty -LiteralPath $key -ErrorAction SilentlyContinue
}

function Test-Dhcp($Adapter) {
  $stored = Get-StoredSettings $Adapter
  return ($stored.EnableDHCP -ne 0)
}

function Get-PrefixLength([string]$SubnetMask) {
  $bits = ''
  foreach ($octet in $SubnetMask.Split('.')) { $bits += [Convert]::ToString([int]$octet, 2) }
  return $bits.Replace('0', '').Length
}

function Get-FixedAddresses($Adapter) {
  $stored = Get-StoredSettings $Adapter
  $addresses = @($stored.IPAddress)
  $masks = @($stored.SubnetMask)
  for ($at = 0; $at -lt $addresses.Count; $at++) {
    if ($addresses[$at] -and $addresses[$at] -ne '0.0.0.0') {
      @{ ip = [string]$addresses[$at]; prefixLength = (Get-PrefixLength $masks[$at]) }
    }
  }
}

function Get-LiveAddresses($Adapter) {
  Get-NetIPAddress -InterfaceIndex $Adapter.InterfaceIndex -AddressFamily IPv4 -ErrorAction SilentlyContinue
}

function Test-FixedAddress($Adapter, [string]$Address) {
  $found = @(Get-FixedAddresses $Adapter | Where-Object { $_.ip -eq $Address })
  return ($found.Count -gt 0)
}

# The adapter is named by its index, so that its name needs no quoting.
function Invoke-Netsh($Adapter, [string]$Verb, [string]$Noun, [string[]]$Settings) {
  $netsh = Join-Path ([Environment]::SystemDirectory) 'netsh.exe'
  $arguments = @('interface', 'ipv4', $Verb, $Noun, "name=$($Adapter.InterfaceIndex)") + $Settings
  $output = & $netsh $arguments
  if ($LASTEXITCODE -ne 0) { throw ('Windows rechazó el cambio: ' + ($output -join ' ').Trim()) }
}

# Also takes off the fixed addresses and the fixed gateway. netsh fails on an adapter that is on DHCP already.
function Enable-Dhcp($Adapter) {
  if (-not (Test-Dhcp $Adapter)) { Invoke-Netsh $Adapter 'set' 'address' @('source=dhcp') }
}

# Windows uses a new address only after it has asked the network whether somebody else has it.
function Wait-Address($Adapter, [string]$Address) {
  for ($second = 0; $second -lt $AddressWaitSeconds; $second++) {
    if ((Get-TargetAdapter).Status -ne 'Up') { return }
    $live = Get-LiveAddresses $Adapter | Where-Object { $_.IPAddress -eq $Address }
    if ($live.AddressState -eq 'Preferred') { return }
    if ($live.AddressState -eq 'Duplicate') { throw "Otro equipo de la red ya usa la dirección $Address." }
    Start-Sleep -Seconds 1
  }
}

# A fixed address ends DHCP on the adapter. Its leased address and gateway are kept as fixed ones, or the terminal
# could not be reached on the gym's network after its move.
function Set-LeaseAsFixed($Adapter) {
  $lease = Get-LiveAddresses $Adapter | Where-Object { $_.PrefixOrigin -eq 'Dhcp' } | Select-Object -First 1
  if (-not $lease) { return $false }
  $route = Get-NetRoute -InterfaceIndex $Adapter.InterfaceIndex -DestinationPrefix '0.0.0.0/0' -ErrorAction SilentlyContinue | Select-Object -First 1
  $gateway = 'none'
  if ($route) { $gateway = $route.NextHop }
  Invoke-Netsh $Adapter 'set' 'address' @('source=static', "address=$($lease.IPAddress)/$($lease.PrefixLength)", "gateway=$gateway")
  return $true
}

function Undo-TempIp($Adapter, [bool]$BackToDhcp) {
  if ($BackToDhcp) { Enable-Dhcp $Adapter }
  if (Test-FixedAddress $Adapter $Ip) { Invoke-Netsh $Adapter 'delete' 'address' @("address=$Ip") }
}

function Add-TempIp {
  $adapter = Get-TargetAdapter
  $result.wasDhcp = Test-Dhcp $adapter
  if (Test-FixedAddress $adapter $Ip) { return "La tarjeta ya tenía la dirección $Ip." }
  try {
    if ($result.wasDhcp -and -not (Set-LeaseAsFixed $adapter)) {
      Invoke-Netsh $adapter 'set' 'address' @('source=static', "address=$Ip", "mask=$TempMask", 'gateway=none')
    }
    else {
      Invoke-Netsh $adapter 'add' 'address' @("address=$Ip", "mask=$TempMask")
    }
    Wait-Address $adapter $Ip
  }
  catch {
    # The desk forgets the temporary address after a failure, so nothing of it may stay.
    $failure = $_
    Undo-TempIp $adapter $result.wasDhcp
    throw $failure
  }
  return "Se agregó la dirección temporal $Ip."
}

# Succeeds when the address is not there: the desk may have ended before it was added.
function Remove-TempIp {
  Undo-TempIp (Get-TargetAdapter) $RestoreDhcp.IsPresent
  return "Se quitó la dirección temporal $Ip."
}

function Restore-Dhcp {
  $adapter = Get-TargetAdapter
  $result.wasDhcp = Test-Dhcp $adapter
  $fixed = @(Get-FixedAddresses $adapter)
  Enable-Dhcp $adapter
  # At once: if a later step fails, this is the only record of the addresses that are gone.
  $result.removed = $fixed
  foreach ($left in @(Get-FixedAddresses $adapter)) { Invoke-Netsh $adapter 'delete' 'address' @("address=$($left.ip)") }
  if ((Get-StoredSettings $adapter).NameServer) { Invoke-Netsh $adapter 'set' 'dnsservers' @('source=dhcp') }
  return 'La tarjeta volvió a dirección automática.'
}

function Set-FixedAddresses($Adapter, [object[]]$Addresses, [string]$Gateway) {
  if (-not $Gateway) { $Gateway = 'none' }
  $texts = @($Addresses | ForEach-Object { "address=$($_.ip)/$($_.prefixLength)" })
  Invoke-Netsh $Adapter 'set' 'address' @('source=static', $texts[0], "gateway=$Gateway")
  for ($at = 1; $at -lt $texts.Count; $at++) { Invoke-Netsh $Adapter 'add' 'address' @($texts[$at]) }
}

function Set-StaticIp {
  $adapter = Get-TargetAdapter
  $result.wasDhcp = Test-Dhcp $adapter
  $fixed = @(Get-FixedAddresses $adapter)
  $gateway = (Get-StoredSettings $adapter).DefaultGateway | Where-Object { $_ } | Select-Object -First 1
  Invoke-Netsh $adapter 'set' 'address' @('source=static', "address=$Ip", "mask=$Mask", 'gateway=none')
  try { Wait-Address $adapter $Ip }
  catch {
    # Windows keeps an address that somebody else has but doesn't use it, which leaves the adapter without a network.
    $failure = $_
    if ($result.wasDhcp -or $fixed.Count -eq 0) { Enable-Dhcp $adapter }
    else { Set-FixedAddresses $adapter $fixed $gateway }
    throw $failure
  }
  return "La tarjeta quedó con la dirección $Ip."
}

# What the terminals send unasked, by the ports on which the desk listens. Where no rule allows a port, Windows asks the
# user, and blocks the whole program after a cancelled prompt or when the user may not decide.
$TerminalTraffic = @(
  @{ Name = 'NuboDesk-Terminal-DHCP'; DisplayName = 'Nubo Desk: dirección para el terminal (DHCP)'; Protocol = 'UDP'; LocalPort = 67; RemotePort = 68 }
  @{ Name = 'NuboDesk-Terminal-Events'; DisplayName = 'Nubo Desk: avisos del terminal'; Protocol = 'TCP'; LocalPort = 8081 }
  @{ Name = 'NuboDesk-Terminal-Search'; DisplayName = 'Nubo Desk: búsqueda de terminales'; Protocol = 'UDP'; LocalPort = 37020 }
)

# The npm package `node` holds the program's Node under two names, both in its folder. A rule may spell the path in
# another case, as a device path or with variables.
function Test-OwnNode([string]$Program) {
  $folder = [IO.Path]::GetFullPath((Join-Path $PSScriptRoot '../../node_modules/node/'))
  $path = [Environment]::ExpandEnvironmentVariables($Program) -replace '^\\\\[?.]\\', ''
  return $path.StartsWith($folder, [StringComparison]::OrdinalIgnoreCase)
}

# One at a time: called without a rule or a filter, the cmdlets take every rule of the computer.
function Remove-OwnNodeBlocks {
  $removed = 0
  foreach ($filter in @(Get-NetFirewallApplicationFilter | Where-Object { Test-OwnNode $_.Program })) {
    foreach ($rule in @(Get-NetFirewallRule -AssociatedNetFirewallApplicationFilter $filter)) {
      if ($rule.Direction -ne 'Inbound' -or $rule.Action -ne 'Block') { continue }
      Remove-NetFirewallRule -InputObject $rule
      $removed++
    }
  }
  return $removed
}

# A cable without a router counts as a public network, so the rules are for every profile. A terminal that has no address
# asks from 0.0.0.0, so they name no remote address.
function Repair-Firewall {
  foreach ($traffic in $TerminalTraffic) {
    Get-NetFirewallRule -Name $traffic.Name -ErrorAction SilentlyContinue | Remove-NetFirewallRule
    New-NetFirewallRule @traffic -Direction Inbound -Action Allow -Profile Any | Out-Null
  }
  # Windows puts a block rule above every rule that allows.
  $removed = Remove-OwnNodeBlocks
  $message = 'El Firewall de Windows ya permite los avisos del terminal y sus peticiones de dirección.'
  if ($removed -gt 0) { $message += " Reglas quitadas que bloqueaban el programa: $removed." }
  return $message
}

# Windows' own switch ("Allow the computer to turn off this device") and the driver's, where it has them. The driver's
# take effect at the adapter's next restart: restarting it here would drop the link that is being set up.
function Set-NicPower {
  if ($Mode -notin @('disable-power-saving', 'enable-power-saving')) { throw "Modo inválido: $Mode" }
  $adapter = Get-TargetAdapter
  $saves = ($Mode -eq 'enable-power-saving')
  $switches = @(Get-CimInstance -Namespace 'root/wmi' -ClassName 'MSPower_DeviceEnable' -ErrorAction SilentlyContinue | Where-Object {
    $_.InstanceName.StartsWith($adapter.PnPDeviceID + '_', [StringComparison]::OrdinalIgnoreCase)
  })
  foreach ($deviceSwitch in $switches) {
    $result.previousValue = [string]$deviceSwitch.Enable
    Set-CimInstance -InputObject $deviceSwitch -Property @{ Enable = $saves }
  }
  $keywords = @('*SelectiveSuspend', '*EEE')
  $properties = @(Get-NetAdapterAdvancedProperty -Name $adapter.Name -ErrorAction SilentlyContinue | Where-Object { $keywords -contains $_.RegistryKeyword })
  foreach ($property in $properties) {
    Set-NetAdapterAdvancedProperty -InputObject $property -RegistryValue ([string][int]$saves) -NoRestart
  }
  if ($switches.Count + $properties.Count -eq 0) { return 'La tarjeta no tiene ahorro de energía.' }
  if ($saves) { return 'Se activó el ahorro de energía de la tarjeta.' }
  return 'Se desactivó el ahorro de energía de la tarjeta.'
}

function Restart-Nic {
  $adapter = Get-TargetAdapter
  if ($adapter.Status -eq 'Disabled') { $adapter | Enable-NetAdapter -Confirm:$false }
  else { $adapter | Restart-NetAdapter -Confirm:$false }
  $result.linkStatus = 'Not Present'
  for ($second = 0; $second -lt $LinkWaitSeconds -and $result.linkStatus -ne 'Up'; $second++) {
    Start-Sleep -Seconds 1
    # A USB adapter is missing from the list for a moment.
    $restarted = Get-NetAdapter | Where-Object { $_.Name -eq $InterfaceAlias } | Select-Object -First 1
    if ($restarted) { $result.linkStatus = [string]$restarted.Status }
  }
  return 'Se reinició la tarjeta de red.'
}

try {
  $output = switch ($Action) {
    'add-temp-ip' { Add-TempIp }
    'remove-temp-ip' { Remove-TempIp }
    'repair-firewall' { Repair-Firewall }
    'restore-dhcp' { Restore-Dhcp }
    'set-static-ip' { Set-StaticIp }
    'set-nic-power' { Set-NicPower }
    'restart-nic' { Restart-Nic }
  }
  $result.message = [string]($output | Select-Object -Last 1)
  $result.ok = $true
}
catch {
  $result.message = $_.Exception.Message
}

if ($ResultFile) {
  [IO.File]::WriteAllText($ResultFile, (ConvertTo-Json -InputObject $result -Depth 4 -Compress), [Text.Encoding]::UTF8)
}
else { $result.message }
if ($result.ok) { exit 0 }
exit 1
