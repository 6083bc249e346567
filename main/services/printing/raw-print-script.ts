/**
 * The PowerShell script that hands one ticket to Windows' print spooler and watches the job until it has left the queue.
 * It ends with one line for `print-failure.ts`: "PRINT_OK:<detail>" or "PRINT_ERR:<KIND>:<detail>".
 */

const SPOOLER_ACCESS = String.raw`
using System;
using System.Runtime.InteropServices;
using System.Text;
using System.Threading;

public static class RawPrinter {
  [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
  public class DocumentInfo {
    [MarshalAs(UnmanagedType.LPWStr)] public string Name;
    [MarshalAs(UnmanagedType.LPWStr)] public string OutputFile;
    [MarshalAs(UnmanagedType.LPWStr)] public string DataType;
  }

  [DllImport("winspool.drv", CharSet = CharSet.Unicode, ExactSpelling = true, SetLastError = true)]
  static extern bool OpenPrinterW(string name, out IntPtr printer, IntPtr defaults);
  [DllImport("winspool.drv", CharSet = CharSet.Unicode, ExactSpelling = true, SetLastError = true)]
  static extern int StartDocPrinterW(IntPtr printer, int level, [In, MarshalAs(UnmanagedType.LPStruct)] DocumentInfo document);
  [DllImport("winspool.drv", ExactSpelling = true, SetLastError = true)]
  static extern bool StartPagePrinter(IntPtr printer);
  [DllImport("winspool.drv", ExactSpelling = true, SetLastError = true)]
  static extern bool WritePrinter(IntPtr printer, byte[] bytes, int count, out int written);
  [DllImport("winspool.drv", ExactSpelling = true, SetLastError = true)]
  static extern bool EndPagePrinter(IntPtr printer);
  [DllImport("winspool.drv", ExactSpelling = true, SetLastError = true)]
  static extern bool EndDocPrinter(IntPtr printer);
  [DllImport("winspool.drv", ExactSpelling = true, SetLastError = true)]
  static extern bool ClosePrinter(IntPtr printer);

  static string Failure(string call) {
    return "FAILED:" + call + " error " + Marshal.GetLastWin32Error();
  }

  public static string Send(string name, byte[] data, int chunkSize, int chunkDelayMs) {
    IntPtr printer;
    if (!OpenPrinterW(name.Normalize(NormalizationForm.FormC), out printer, IntPtr.Zero)) return Failure("OpenPrinter");
    try {
      DocumentInfo document = new DocumentInfo();
      document.Name = "ESC/POS Ticket";
      document.OutputFile = null;
      document.DataType = "RAW";
      int job = StartDocPrinterW(printer, 1, document);
      if (job == 0) return Failure("StartDocPrinter");
      if (!StartPagePrinter(printer)) {
        string refusal = Failure("StartPagePrinter");
        EndDocPrinter(printer);
        return refusal;
      }
      int total = 0;
      for (int start = 0; start < data.Length; start += chunkSize) {
        if (start > 0) Thread.Sleep(chunkDelayMs);
        byte[] chunk = new byte[Math.Min(chunkSize, data.Length - start)];
        Array.Copy(data, start, chunk, 0, chunk.Length);
        int written;
        if (!WritePrinter(printer, chunk, chunk.Length, out written)) {
          string failure = Failure("WritePrinter") + " at chunk " + (start / chunkSize);
          EndPagePrinter(printer);
          EndDocPrinter(printer);
          return failure;
        }
        total += written;
      }
      EndPagePrinter(printer);
      EndDocPrinter(printer);
      return total == data.Length ? "OK:" + job : "FAILED:Incomplete write " + total + "/" + data.Length;
    } finally {
      ClosePrinter(printer);
    }
  }
}`;

/**
 * Needs `$printerName`, `$dataFile` and `$spoolerAccess` set before it. `String.raw` keeps the
 * backslash of `\s+`, and the backtick is written as `[char]96` because a literal one would end
 * this template. Data goes out in chunks: 2500 bytes become 1024, 1024 and 452, with 50 ms between
 * them. Afterwards the job is polled every 400 ms for up to 12 seconds, and a job missing from the
 * queue counts as printed. A failed or stuck job is removed before the report, so that it doesn't
 * stay queued beside the next attempt. `Stop` turns cmdlet errors into exceptions, which the outer
 * catch reports on one line.
 */
const RAW_PRINT_SCRIPT = String.raw`
$ErrorActionPreference = 'Stop'
$chunkSize = 1024
$chunkDelayMs = 50
$verifyTimeoutMs = 12000

# Written as UTF-8 whatever the console's code page is: printer names and messages have accents.
$output = New-Object System.IO.StreamWriter([Console]::OpenStandardOutput(), (New-Object System.Text.UTF8Encoding($false)))
$output.AutoFlush = $true
function Write-Report([string]$line) { $output.WriteLine($line) }
function Exit-With([int]$code, [string]$line) { Write-Report $line; exit $code }

try {
  Write-Report "[PS] === RAW PRINT START: $printerName ==="

  # -Name takes wildcards, so a name that holds one is compared instead.
  if ($printerName.IndexOfAny(('*?[]' + [char]96).ToCharArray()) -ge 0) {
    $printer = Get-Printer | Where-Object { $_.Name -eq $printerName } | Select-Object -First 1
    if ($null -eq $printer) { throw "No existe la impresora $printerName" }
  } else {
    $printer = Get-Printer -Name $printerName
  }
  $status = [string]$printer.PrinterStatus
  Write-Report "[PS] Port: $($printer.PortName) | Status: $status"
  if ($status -match 'Offline') { Exit-With 1 'PRINT_ERR:OFFLINE:la impresora esta desconectada' }
  if ($status -match 'Error|PaperOut|PaperJam|PaperProblem|DoorOpen|UserIntervention') {
    Exit-With 1 "PRINT_ERR:PRINTER_ERROR:$status"
  }

  try {
    $stuckJobs = @(Get-PrintJob -PrinterName $printerName -ErrorAction SilentlyContinue |
      Where-Object { [string]$_.JobStatus -match 'Error|Blocked|Offline|PaperOut|UserIntervention' })
    foreach ($stuck in $stuckJobs) {
      Write-Report "[PS] Limpiando job atascado #$($stuck.Id) ($($stuck.JobStatus))"
      Remove-PrintJob -PrinterName $printerName -ID $stuck.Id -ErrorAction SilentlyContinue
    }
  } catch {
    Write-Report "[PS] Pre-flight cleanup skip: $($_.Exception.Message)"
  }

  $data = [System.IO.File]::ReadAllBytes($dataFile)
  Write-Report "[PS] Data: $($data.Length) bytes"

  Add-Type -TypeDefinition $spoolerAccess -Language CSharp
  $answer = [RawPrinter]::Send($printerName, $data, $chunkSize, $chunkDelayMs)
  Write-Report "[PS] Send: $answer"
  if (-not $answer.StartsWith('OK:')) { Exit-With 1 "PRINT_ERR:SEND:$answer" }
  $jobId = [uint32]$answer.Substring(3)

  $watch = [System.Diagnostics.Stopwatch]::StartNew()
  while ($watch.ElapsedMilliseconds -lt $verifyTimeoutMs) {
    Start-Sleep -Milliseconds 400
    $job = Get-PrintJob -PrinterName $printerName -ID $jobId -ErrorAction SilentlyContinue
    if ($null -eq $job) { Exit-With 0 "PRINT_OK:completed (job #$jobId)" }
    $status = [string]$job.JobStatus
    if ($status -match 'Printed|Completed') { Exit-With 0 "PRINT_OK:$status (job #$jobId)" }
    if ($status -match 'Error|Blocked|Offline|PaperOut|UserIntervention|Deleted') {
      Remove-PrintJob -PrinterName $printerName -ID $jobId -ErrorAction SilentlyContinue
      Exit-With 1 "PRINT_ERR:JOB:$status"
    }
  }

  $status = 'gone'
  $job = Get-PrintJob -PrinterName $printerName -ID $jobId -ErrorAction SilentlyContinue
  if ($null -ne $job) {
    $status = [string]$job.JobStatus
    Remove-PrintJob -PrinterName $printerName -ID $jobId -ErrorAction SilentlyContinue
  }
  Exit-With 1 "PRINT_ERR:STUCK:el trabajo no se completo (estado: $status)"
} catch {
  Exit-With 1 "PRINT_ERR:EXCEPTION:$($_.Exception.Message -replace '\s+', ' ')"
}
`;

/** PowerShell ends a single-quoted text at any of five quotation marks; doubled, each stands for itself. */
const quoted = (text: string) => `'${text.replace(/['\u2018-\u201b]/g, '$&$&')}'`;

/**
 * The assignments come first because the script reads them as soon as it runs. Both texts pass
 * through `quoted`, so a quotation mark in a printer name or a path can't end its literal: Caja
 * d'or becomes 'Caja d''or'. The C# source goes into a single-quoted here-string, in which
 * PowerShell expands nothing. That form needs a line break right after its opening mark, which
 * `SPOOLER_ACCESS` brings as its first character, and its closing mark at the very start of a
 * line, hence the `\n`.
 */
export const buildRawPrintScript = (printerName: string, dataFile: string): string =>
  [
    `$printerName = ${quoted(printerName)}`,
    `$dataFile = ${quoted(dataFile)}`,
    `$spoolerAccess = @'${SPOOLER_ACCESS}\n'@`,
    RAW_PRINT_SCRIPT,
  ].join('\n');
