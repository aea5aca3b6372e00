// What Windows' users start Zarvo by: it runs the version that the file `current` beside it names, without the console
// window that Node.js would bring along. Closing that window would end Zarvo. Without it nobody reads why Zarvo ended in
// its first moments, so this program stays for them and shows a message. `scripts/make-starter.mjs` compiles it; the
// result is kept beside this file, since packages are made where there is no compiler.

#include <windows.h>
#include <stdio.h>

#define LONGEST 32768
#define FIRST_MOMENTS_MS 20000

// How Zarvo ends when it has shown itself why it could not start.
#define TOLD 2

static WCHAR folder[LONGEST], version[64], command[LONGEST];

// Of a zip file that wasn't unpacked, Windows gives a program only itself.
static int fail(void) {
  MessageBoxW(NULL,
              L"Zarvo could not start: a part of it is missing here.\n\n"
              L"If you have opened a zip file, choose “Extract all” first, then start Zarvo in the new folder.",
              L"Zarvo", MB_ICONERROR | MB_SETFOREGROUND);
  return 1;
}

static void tell_early_end(DWORD code) {
  WCHAR text[512] = L"";
  _snwprintf(text, 511,
             L"Zarvo ended as soon as it had started (error %lu).\n\n"
             L"It needs Windows 10 or later. If this computer has that, a virus scanner may have taken a part of Zarvo away: "
             L"unpack it again, then start it.",
             code);
  MessageBoxW(NULL, text, L"Zarvo", MB_ICONERROR | MB_SETFOREGROUND);
}

static BOOL read_version(void) {
  WCHAR path[LONGEST];
  _snwprintf(path, LONGEST - 1, L"%ls\\current", folder);
  FILE *file = _wfopen(path, L"r");
  if (!file) return FALSE;
  BOOL is_read = fwscanf(file, L"%63l[0-9.]", version) == 1;
  fclose(file);
  return is_read;
}

int WINAPI wWinMain(HINSTANCE instance, HINSTANCE before, PWSTR parameters, int show) {
  STARTUPINFOW startup = {.cb = sizeof startup};
  PROCESS_INFORMATION process;
  GetModuleFileNameW(NULL, folder, LONGEST - 1);
  *wcsrchr(folder, L'\\') = 0;
  if (!read_version()) return fail();
  _snwprintf(command, LONGEST - 1, L"\"%ls\\%ls\\node.exe\" --enable-source-maps \"%ls\\%ls\\desktop\\main.js\"", folder,
             version, folder, version);
  // Zarvo may be running already, and then brings its window to the front.
  AllowSetForegroundWindow(ASFW_ANY);
  if (!CreateProcessW(NULL, command, NULL, NULL, FALSE, CREATE_NO_WINDOW, NULL, NULL, &startup, &process)) return fail();
  if (WaitForSingleObject(process.hProcess, FIRST_MOMENTS_MS) != WAIT_OBJECT_0) return 0;
  DWORD code = 0;
  GetExitCodeProcess(process.hProcess, &code);
  if (code != 0 && code != TOLD) tell_early_end(code);
  return 0;
}
