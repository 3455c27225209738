/*
 * Types the messages that cross the desktop bridge: the channel's name picks its arguments from
 * ChannelsToMain or ChannelsToPages. The one-time listener builds on the lasting one, and the
 * named senders build on send, so only send and on have to ask whether the bridge exists.
 */
import type { ChannelsToMain, ChannelsToPages } from '#main/channels'

type Sent<Channel extends keyof ChannelsToMain> = ChannelsToMain[Channel]

/** Messages to and from the main process. Outside the desktop client nothing is sent and nothing arrives. */
export const ipcBridge = {
  send<Channel extends keyof ChannelsToMain>(channel: Channel, ...args: Sent<Channel>): void {
    globalThis.tavomiDesktop?.send(channel, ...(args as never))
  },

  /** Hands back what takes the listener off again. */
  on<Channel extends keyof ChannelsToPages>(
    channel: Channel,
    listener: (...args: ChannelsToPages[Channel]) => void,
  ): () => void {
    // Callers get a function even without the bridge, so they can take a listener off without
    // asking where they run.
    return globalThis.tavomiDesktop?.on(channel, listener as never) ?? (() => {})
  },

  once<Channel extends keyof ChannelsToPages>(
    channel: Channel,
    listener: (...args: ChannelsToPages[Channel]) => void,
  ): () => void {
    // Comes off before the listener runs, so a listener that throws or sets off the same message
    // is not called a second time.
    const off = ipcBridge.on(channel, (...args) => {
      off()
      listener(...args)
    })
    // Lets the caller give up waiting before the message has come, as signOut does with its
    // previous wait.
    return off
  },

  sendList: {
    downloadUpdateApp: () => ipcBridge.send('download_update_app'),
    updateApp: () => ipcBridge.send('update_app'),
    startDownloadApp: () => ipcBridge.send('start_download_app'),
    endDownloadApp: () => ipcBridge.send('end_download_app'),
    relaunch: () => ipcBridge.send('reload_app'),
    choiceAppUpdate: () => ipcBridge.send('choice_app_update'),
    setUpdateInfo: (...info: Sent<'set_update_info'>) => ipcBridge.send('set_update_info', ...info),
    checkStatic: () => ipcBridge.send('check_static'),
    cancelMainWindowDownload: () => ipcBridge.send('cancel_mainWindow_download'),
    mainWindowDownload: (...file: Sent<'mainWindow_download'>) =>
      ipcBridge.send('mainWindow_download', ...file),
  },
}
