/**
 * The PowerShell script that asks Windows every five seconds what its media players are playing, and writes each reading
 * as one JSON line: {sessions}, {error} for a reading that failed, or {fatal} where it can't work at all.
 */
export const NOW_PLAYING_READER_SCRIPT = String.raw`
$ErrorActionPreference = 'Stop'
$output = New-Object System.IO.StreamWriter([Console]::OpenStandardOutput(), (New-Object System.Text.UTF8Encoding($false)))
$output.AutoFlush = $true

function Write-Reading($reading) {
  $line = ConvertTo-Json -InputObject $reading -Compress -Depth 5
  try { $output.WriteLine($line) } catch { exit 0 }
}

try {
  Add-Type -AssemblyName System.Runtime.WindowsRuntime
  $operationType = 'IAsyncOperation' + [char]96 + '1'
  $asTask = [System.WindowsRuntimeSystemExtensions].GetMethods() | Where-Object {
    $_.Name -eq 'AsTask' -and $_.GetParameters().Count -eq 1 -and $_.GetParameters()[0].ParameterType.Name -eq $operationType
  } | Select-Object -First 1
  if ($null -eq $asTask) { throw 'AsTask' }
  $managerType = [Windows.Media.Control.GlobalSystemMediaTransportControlsSessionManager, Windows.Media.Control, ContentType = WindowsRuntime]
  $propertiesType = [Windows.Media.Control.GlobalSystemMediaTransportControlsSessionMediaProperties, Windows.Media.Control, ContentType = WindowsRuntime]
} catch {
  Write-Reading @{ fatal = [string]$_.Exception.Message }
  exit 3
}

function Wait-Operation($operation, $resultType) {
  $task = $asTask.MakeGenericMethod($resultType).Invoke($null, @($operation))
  if (-not $task.Wait(4000)) { throw 'La lectura de medios no respondió a tiempo.' }
  $task.Result
}

$parentId = 0
[void][int]::TryParse($env:KORVANE_NOW_PLAYING_PARENT, [ref]$parentId)
$manager = $null

while ($true) {
  if ($parentId -gt 0 -and $null -eq (Get-Process -Id $parentId -ErrorAction SilentlyContinue)) { exit 0 }
  try {
    if ($null -eq $manager) { $manager = Wait-Operation ($managerType::RequestAsync()) $managerType }
    $sessions = @()
    foreach ($session in $manager.GetSessions()) {
      try {
        $media = Wait-Operation ($session.TryGetMediaPropertiesAsync()) $propertiesType
        $timeline = $session.GetTimelineProperties()
        $duration = 0
        if ($null -ne $timeline) { $duration = [math]::Round(($timeline.EndTime - $timeline.StartTime).TotalSeconds) }
        $sessions += @{
          app = [string]$session.SourceAppUserModelId
          status = [string]$session.GetPlaybackInfo().PlaybackStatus
          title = [string]$media.Title
          artist = [string]$media.Artist
          album = [string]$media.AlbumTitle
          duration = $duration
        }
      } catch { }
    }
    Write-Reading @{ sessions = $sessions }
  } catch {
    $manager = $null
    Write-Reading @{ error = [string]$_.Exception.Message }
  }
  Start-Sleep -Seconds 5
}
`;
