import type { ServiceControl } from '../core/control'

/** A person without a phone pays by opening the address. */
export function announcePayments(
  service: { control: ServiceControl },
  print: (line: string) => void = console.log,
): void {
  service.control.areas.orders.onBegun(({ order, address }) =>
    print(`待支付：${order.name}，${order.requiredAmount}元，打开这个网址就算支付：${address}`),
  )
}
