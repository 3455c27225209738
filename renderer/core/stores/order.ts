import { defineStore } from 'pinia'
import { $Ajax } from '../api/ajax'
import { useRootStore } from './root'

export const useOrderStore = defineStore('order', {
  state: () => ({
    /** False, or how many of the newest two orders wait for payment: only whether there is one counts. */
    hasUnpaidOrder: false as boolean | number,
  }),
  actions: {
    SET_HAS_UNPAID_ORDER(value: boolean | number) {
      this.hasUnpaidOrder = value
    },
    /** A failed check leaves things as they were. */
    async CHECK_HAS_UNPAID_ORDER() {
      const reply = await useRootStore()
        .STUDENT()
        .then(({ id }) => $Ajax.GetUserOrders({ pageIndex: 1, pageSize: 2, userId: Number(id), status: 1 }))
        .catch(() => undefined)
      if (reply) this.SET_HAS_UNPAID_ORDER(reply.data.list?.length ?? 0)
    },
  },
})
