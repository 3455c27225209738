import { defineStore } from 'pinia'
import { $Ajax } from '../api/ajax'
import { useRootStore } from './root'

export const useOrderStore = defineStore('order', {
  state: () => ({
    /** One of the newest two orders waits for payment. */
    hasUnpaidOrder: false,
  }),
  actions: {
    /** A failed check leaves things as they were. */
    async checkUnpaidOrder() {
      const reply = await useRootStore()
        .student()
        .then(({ id }) => $Ajax.GetUserOrders({ pageIndex: 1, pageSize: 2, userId: Number(id), status: 1 }))
        .catch(() => undefined)
      if (reply) this.hasUnpaidOrder = Boolean(reply.data.list?.length)
    },
  },
})
