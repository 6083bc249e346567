/* "desk-runtime.dll": the few functions that the replica's extension takes from Microsoft's C++ runtime. A new Windows
 * computer lacks that runtime. Windows' own C library has all of them but one; the linker leads the others there. */
#include <windows.h>

BOOL WINAPI DllMainCRTStartup(HINSTANCE instance, DWORD reason, void *unused) {
  return TRUE;
}

/* Frees the names of C++ types. The extension is written in another language and asks for none. */
void __std_type_info_destroy_list(void *names) {}
