Add-Type -TypeDefinition @'
using System;
using System.Runtime.InteropServices;

[Guid("5CDF2C82-841E-4546-9722-0CF74078229A"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
interface IAudioEndpointVolume {
  int RegisterControlChangeNotify(IntPtr notify);
  int UnregisterControlChangeNotify(IntPtr notify);
  int GetChannelCount(out int count);
  int SetMasterVolumeLevel(float level, IntPtr context);
  int SetMasterVolumeLevelScalar(float level, IntPtr context);
  int GetMasterVolumeLevel(out float level);
  int GetMasterVolumeLevelScalar(out float level);
  int SetChannelVolumeLevel(int channel, float level, IntPtr context);
  int SetChannelVolumeLevelScalar(int channel, float level, IntPtr context);
  int GetChannelVolumeLevel(int channel, out float level);
  int GetChannelVolumeLevelScalar(int channel, out float level);
  int SetMute(int mute, IntPtr context);
}

[Guid("D666063F-1587-4E43-81F1-B948E807363F"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
interface IMMDevice {
  int Activate(ref Guid id, int context, IntPtr parameters, out IAudioEndpointVolume volume);
}

[Guid("A95664D2-9614-4F35-A746-DE8DB63617E6"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
interface IMMDeviceEnumerator {
  int EnumAudioEndpoints(int flow, int states, out IntPtr devices);
  int GetDefaultAudioEndpoint(int flow, int role, out IMMDevice device);
}

[ComImport, Guid("BCDE0395-E52F-467C-8E3D-C4579291692E")]
class MMDeviceEnumerator { }

public static class Speaker {
  public static void SetFull(bool unmutes) {
    IMMDevice device;
    Marshal.ThrowExceptionForHR(((IMMDeviceEnumerator)new MMDeviceEnumerator()).GetDefaultAudioEndpoint(0, 1, out device));
    IAudioEndpointVolume volume;
    Guid id = typeof(IAudioEndpointVolume).GUID;
    Marshal.ThrowExceptionForHR(device.Activate(ref id, 23, IntPtr.Zero, out volume));
    volume.SetMasterVolumeLevelScalar(1, IntPtr.Zero);
    if (unmutes) volume.SetMute(0, IntPtr.Zero);
  }
}
'@
# One line, one time. A computer without a speaker is no reason to end.
while ($null -ne ($line = [Console]::In.ReadLine())) { try { [Speaker]::SetFull($line -eq 'unmute') } catch { } }
