interface BatteryNavigator {
  getBattery?(): Promise<{ charging: boolean }>
}

/** 1 while the battery charges, 2 while it does not, 0 when the computer tells nothing. */
export async function getChargingState(): Promise<0 | 1 | 2> {
  try {
    const battery = await (navigator as BatteryNavigator).getBattery?.()
    return battery ? (battery.charging ? 1 : 2) : 0
  } catch {
    return 0
  }
}
